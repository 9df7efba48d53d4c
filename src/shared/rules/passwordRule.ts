/** What a new password needs: 8 characters on one line, a digit, both cases and a sign; no full stop in front. */
export const isValidPassword = (password: string): boolean =>
  [/^[^.].{7,}$/, /\d/, /[A-Z]/, /[a-z]/, /[!@#$%^&*]/].every((rule) => rule.test(password));
