const ID = 'qv-theme'

export function addTheme(css: string): void {
  const style = document.createElement('style')
  style.id = ID
  style.textContent = css
  document.head.append(style)
}

export const removeTheme = () => document.getElementById(ID)?.remove()
