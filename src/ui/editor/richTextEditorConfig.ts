import type { PictureLimits } from './shrinkPicture.ts';

/** What an editor offers. Pictures come in only where `imageCompress` says how far they are shrunk. */
export interface RichTextModules {
  toolbar: (string | Record<string, unknown>)[][];
  imageCompress?: PictureLimits;
}

const textColors = [
  ['#000000', '#e60000', '#ff9900', '#ffff00', '#008a00', '#0066cc', '#9933ff'],
  ['#ffffff', '#facccc', '#ffebcc', '#ffffcc', '#cce8cc', '#cce0f5', '#ebd6ff'],
  ['#bbbbbb', '#f06666', '#ffc266', '#ffff66', '#66b966', '#66a3e0', '#c285ff'],
  ['#888888', '#a10000', '#b26b00', '#b2b200', '#006100', '#0047b2', '#6b24b2'],
  ['#444444', '#5c0000', '#663d00', '#666600', '#003700', '#002966', '#3d1466'],
].flat();

export const richTextEditorConfig: RichTextModules = {
  toolbar: [
    [{ header: [1, 2, 3, 4, false] }],
    [{ align: [] }],
    ['bold', 'italic', 'underline', 'strike'],
    ['blockquote'],
    ['code-block'],
    [{ color: textColors }, { background: [] }],
    [{ indent: '-1' }, { indent: '+1' }],
    [{ list: 'ordered' }, { list: 'bullet' }],
    [{ script: 'sub' }, { script: 'super' }],
    ['clean'],
  ],
};

/** Pictures travel inside the text, so they are kept small. */
export const withPictures: RichTextModules = {
  toolbar: richTextEditorConfig.toolbar.map((group) =>
    group.includes('bold') ? [...group, 'image'] : group,
  ),
  imageCompress: { quality: 0.7, maxWidth: 480, maxHeight: 360 },
};
