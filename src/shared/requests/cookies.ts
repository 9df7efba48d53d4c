function setCookie(name: string, value: string, expires = '', path = '/'): void {
  const secure = location.protocol === 'https:' ? ';Secure' : '';
  // oxlint-disable-next-line unicorn/no-document-cookie -- the cookie store needs https and answers late
  document.cookie = `${name}=${value};expires=${expires};path=${path};SameSite=Lax${secure}`;
}

function deleteCookie(name: string, path = '/'): void {
  setCookie(name, '', 'Thu, 01 Jan 1970 00:00:01 GMT', path);
}

/** In ms: as long as browsers keep any cookie. The server says when a sign-in ends. */
const LIFETIME = 400 * 24 * 60 * 60 * 1000;

/** Pictures and players ask the server by address alone: this cookie says who asks. Without a token it goes. */
export function keepTokenCookie(token: string | null): void {
  if (token) setCookie('token', token, new Date(Date.now() + LIFETIME).toUTCString());
  else deleteCookie('token');
}
