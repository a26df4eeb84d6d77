type ModifierKeys = Pick<KeyboardEvent, 'altKey' | 'ctrlKey' | 'metaKey'>

/**
 * Whether a key was pressed together with Alt, Ctrl or Cmd. Ignore it then, because it is meant for
 * the browser or the system. For example, Alt+← goes back to the previous page.
 */
export const hasModifierKey = ({ altKey, ctrlKey, metaKey }: ModifierKeys): boolean =>
  altKey || ctrlKey || metaKey

type RowKeyEvent = Pick<KeyboardEvent, 'key'> & { currentTarget: Element }

/**
 * Returns the name of the pressed key. In right-to-left layouts, left and right are swapped, so
 * that ArrowRight always means the next item.
 */
export function mirrorArrowKeyInRtl({ key, currentTarget }: RowKeyEvent): string {
  if (getComputedStyle(currentTarget).direction !== 'rtl') return key
  return { ArrowLeft: 'ArrowRight', ArrowRight: 'ArrowLeft' }[key] ?? key
}

/**
 * Returns the letter of a pressed key in lowercase. On keyboards for other scripts, such as Greek,
 * it is the Latin letter at the same position.
 */
export const getKeyLetter = ({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string =>
  (/^[!-~]$/.test(key) ? key : code.replace('Key', '')).toLowerCase()

/** Whether Ctrl or ⌘ was pressed with this letter, and no other modifier. */
export const isCtrlOrCmdShortcut = (letter: string, event: KeyboardEvent): boolean => {
  const { ctrlKey, metaKey, altKey, shiftKey } = event
  return ctrlKey !== metaKey && !altKey && !shiftKey && getKeyLetter(event) === letter
}
