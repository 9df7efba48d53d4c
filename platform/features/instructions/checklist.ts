import type { InstructionExportRequest } from '../../../src/protocol/instructions.ts';
import { localeOf } from '../../../src/shared/texts.ts';
import { pdfOf } from '../../core/documents/pdf.ts';
import type { PdfBlock } from '../../core/documents/pdfBlocks.ts';

/** The `pdfExport.` texts of a language. The apps' tables are theirs alone; a test holds the two together. */
type Labels = [
  title: string,
  instruction: string,
  name: string,
  date: string,
  step: string,
  yes: string,
  no: string,
];

const ENGLISH: Labels = ['Checklist', 'Instruction', 'Name', 'Date', 'Step', 'Yes', 'No'];

const LABELS = new Map<string, Labels>([
  ['cn', ['检查表', '作业指导', '姓名', '日期', '步骤', '是', '否']],
  ['de', ['Checkliste', 'Anleitung', 'Name', 'Datum', 'Schritt', 'Ja', 'Nein']],
  ['es', ['Lista de comprobación', 'Instrucción', 'Nombre', 'Fecha', 'Paso', 'Sí', 'No']],
  ['fa', ['چک لیست', 'دستورالعمل', 'نام', 'تاریخ', 'مرحله', 'بله', 'خیر']],
  ['fr', ['Liste de contrôle', 'Instruction', 'Nom', 'Date', 'Étape', 'Oui', 'Non']],
  ['hr', ['Kontrolni popis', 'Uputa', 'Ime', 'Datum', 'Korak', 'Da', 'Ne']],
  ['hu', ['Ellenőrzőlista', 'Útmutató', 'Név', 'Dátum', 'Lépés', 'Igen', 'Nem']],
  ['id', ['Daftar periksa', 'Instruksi', 'Nama', 'Tanggal', 'Langkah', 'Ya', 'Tidak']],
  ['it', ['Lista di controllo', 'Istruzione', 'Nome', 'Data', 'Passaggio', 'Sì', 'No']],
  ['ja', ['チェックリスト', '手順書', '氏名', '日付', '手順', 'はい', 'いいえ']],
  ['ko', ['체크리스트', '지침', '이름', '날짜', '단계', '예', '아니요']],
  ['pt', ['Lista de verificação', 'Instrução', 'Nome', 'Data', 'Passo', 'Sim', 'Não']],
  ['ru', ['Контрольный список', 'Инструкция', 'Имя', 'Дата', 'Шаг', 'Да', 'Нет']],
  ['sl', ['Kontrolni seznam', 'Navodilo', 'Ime', 'Datum', 'Korak', 'Da', 'Ne']],
  ['th', ['รายการตรวจสอบ', 'คำแนะนำ', 'ชื่อ', 'วันที่', 'ขั้นตอน', 'ใช่', 'ไม่']],
  ['tr', ['Kontrol listesi', 'Talimat', 'Ad', 'Tarih', 'Adım', 'Evet', 'Hayır']],
  ['tw', ['檢查表', '作業指導', '姓名', '日期', '步驟', '是', '否']],
  ['uk', ['Контрольний список', 'Інструкція', 'Ім’я', 'Дата', 'Крок', 'Так', 'Ні']],
  ['vi', ['Danh sách kiểm tra', 'Hướng dẫn', 'Tên', 'Ngày', 'Bước', 'Có', 'Không']],
]);

/** The PDF that says which steps of a run `user` has done. */
export function checklistOf(
  { title, steps, locale }: InstructionExportRequest,
  user: string,
): Promise<Buffer> {
  const [heading, instruction, name, date, step, yes, no] = LABELS.get(locale) ?? ENGLISH;
  const today = new Date().toLocaleDateString(LABELS.has(locale) ? localeOf(locale) : 'en', {
    dateStyle: 'long',
  });
  const rows = steps.map((one, index) => [
    String(index + 1),
    one.title || `${step} ${index + 1}`,
    one.done ? yes : no,
  ]);
  const blocks: PdfBlock[] = [
    { heading },
    {
      lines: [
        [instruction, title],
        [name, user],
        [date, today],
      ],
    },
    { table: { head: ['#', step, `${yes} / ${no}`], widths: [1, 10, 3], rows } },
  ];
  return pdfOf(title || heading, blocks, { isRightToLeft: locale === 'fa' });
}
