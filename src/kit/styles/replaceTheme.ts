/**
 * Puts the account's style sheet in force, where the page has one. False for what is none: the sign-in
 * page of an ended session comes with a good status too, and so may a refusal.
 */
export function replaceTheme(css: string): boolean {
  if (/^\s*[<{]/.test(css)) return false
  const sheet = document.getElementById('qv-theme')
  if (sheet) sheet.textContent = css
  return true
}
