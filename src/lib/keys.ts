type ModifierKeys = Pick<KeyboardEvent, 'altKey' | 'ctrlKey' | 'metaKey'>

/**
 * Whether a key was pressed together with Alt, Ctrl or Cmd. It is then meant for the browser or the
 * system: Alt+← goes back to the previous page.
 */
export const isShortcut = ({ altKey, ctrlKey, metaKey }: ModifierKeys): boolean =>
  altKey || ctrlKey || metaKey

type RowKeyEvent = Pick<KeyboardEvent, 'key'> & { currentTarget: Element }

/**
 * Mirrors the arrow keys in right-to-left layouts, so that ArrowRight always means the next item.
 */
export function normalizeArrowKey({ key, currentTarget }: RowKeyEvent): string {
  if (getComputedStyle(currentTarget).direction !== 'rtl') return key
  return { ArrowLeft: 'ArrowRight', ArrowRight: 'ArrowLeft' }[key] ?? key
}

/**
 * Returns the letter of a key in lowercase. On keyboards for other scripts, it depends on the
 * position of the key.
 */
export const getKeyLetter = ({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string =>
  (/^[!-~]$/.test(key) ? key : code.replace('Key', '')).toLowerCase()

/** Whether Ctrl or ⌘ was pressed with this letter, and no other modifier. */
export const isCommand = (letter: string, event: KeyboardEvent): boolean => {
  const { ctrlKey, metaKey, altKey, shiftKey } = event
  return ctrlKey !== metaKey && !altKey && !shiftKey && getKeyLetter(event) === letter
}
