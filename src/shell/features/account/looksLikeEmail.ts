/** Enough to catch a slip; only the server knows which addresses exist. */
export const looksLikeEmail = (text: string): boolean => /^[^\s@]+@[^\s@]+$/.test(text);
