const ID = 'qv-theme'

export function addThemeStyleSheet(css: string): void {
  const style = document.createElement('style')
  style.id = ID
  style.textContent = css
  document.head.append(style)
}

export const removeThemeStyleSheet = () => document.getElementById(ID)?.remove()
