/**
 * Replaces the CSS of the account's theme, if the page has one. Returns false if the text isn't
 * CSS: with an expired session, the response is the sign-in page, and its status is still a
 * success.
 */
export function replaceThemeCss(css: string): boolean {
  if (/^\s*[<{]/.test(css)) return false
  const sheet = document.getElementById('qv-theme')
  if (sheet) sheet.textContent = css
  return true
}
