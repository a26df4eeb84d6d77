type Keys = Pick<KeyboardEvent, 'altKey' | 'ctrlKey' | 'metaKey'>

/** Meant for the browser or the system: Alt+← leads back to the page before. */
export const isShortcut = ({ altKey, ctrlKey, metaKey }: Keys): boolean =>
  altKey || ctrlKey || metaKey

type PressInRow = Pick<KeyboardEvent, 'key'> & { currentTarget: Element }

/** The key that it would be if the row ran from left to right, where → leads to the next one. */
export function keyInRow({ key, currentTarget }: PressInRow): string {
  if (getComputedStyle(currentTarget).direction !== 'rtl') return key
  return { ArrowLeft: 'ArrowRight', ArrowRight: 'ArrowLeft' }[key] ?? key
}

/** The letter of a key, in lower case. Where the keyboard writes other letters, its place on the keyboard counts. */
export const letterOf = ({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string =>
  (/^[!-~]$/.test(key) ? key : code.replace('Key', '')).toLowerCase()

/** Ctrl or ⌘ and a letter alone. */
export const isCommand = (letter: string, event: KeyboardEvent): boolean => {
  const { ctrlKey, metaKey, altKey, shiftKey } = event
  return ctrlKey !== metaKey && !altKey && !shiftKey && letterOf(event) === letter
}
