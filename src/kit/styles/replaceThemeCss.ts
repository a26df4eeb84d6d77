/**
 * Replaces the CSS of the account's theme, if the page has one. Returns false if the text isn't
 * CSS, such as the sign-in page, which the service sends with a success status after the session
 * has expired.
 */
export function replaceThemeCss(css: string): boolean {
  if (/^\s*[<{]/.test(css)) return false
  const sheet = document.getElementById('qv-theme')
  if (sheet) sheet.textContent = css
  return true
}
