const RUN = String.raw`[^<>()[\]\\.,;:\s@"]+`;
const LOCAL_PART = String.raw`${RUN}(?:\.${RUN})*|".+"`;
const DOMAIN = String.raw`\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,}`;
const EMAIL = new RegExp(`^(?:${LOCAL_PART})@(?:${DOMAIN})$`, 'i');

export const isEmailAddress = (text: string) => EMAIL.test(text);

const PLAIN_ADDRESS = /^[\w`.!#$%&'*+/=?^{|}~-]+@[a-z\d-]+(?:\.[a-z\d-]+)*$/i;

/** What a scheduled call can invite: no quotes, and a host without a dot will do. */
export const isPlainAddress = (text: string) => PLAIN_ADDRESS.test(text);

/** "1 30-32" as the pattern "1|30|31|32". */
function anyOf(numbers: string): string {
  const spread = (range: string) => {
    const [first = 0, last = first] = range.split('-').map(Number);
    return Array.from({ length: last - first + 1 }, (_, step) => first + step);
  };
  return numbers.split(/\s+/).flatMap(spread).join('|');
}

const SHORT_CODES = '1 7 20 27 30-34 36 39-41 43-49 51-58 60-66 81 82 84 86 90-95 98';
const CALLING_CODES = `${SHORT_CODES} 76 77 211-213 216 218 220-246 248-258 260-269 291 297-299 350-359 370-383 385-387
  389 420 421 423 500-509 590-598 670 672-683 685-692 850 852 853 855 856 880 886 960-968 970-977 992-996 998 1242 1246
  1264 1268 1284 1340 1345 1441 1473 1649 1664 1670 1671 1684 1721 1758 1767 1784 1787 1809 1829 1849 1868 1869 1876
  1939 4779 5999 3906698`;
const AREA = `${anyOf(SHORT_CODES)}|(?:${anyOf('21-26 28 29 35 37 38 42 50 59 67-69 80 83 85 87-89 96 97 99')})\\d`;
const PHONE = new RegExp(`^(?:\\+|00)(?:${anyOf(CALLING_CODES)})(?:${AREA})\\d{4,20}$`);

/** An international number without its spaces and hyphens; null for any other text. */
export function readPhoneNumber(text: string): string | null {
  const number = text.replaceAll(/[\s-]/g, '');
  return PHONE.test(number) ? number : null;
}
