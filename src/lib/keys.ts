type Keys = Pick<KeyboardEvent, 'altKey' | 'ctrlKey' | 'metaKey'>

/** Meant for the browser or the system: Alt+← leads back to the page before. */
export const isShortcut = ({ altKey, ctrlKey, metaKey }: Keys): boolean =>
  altKey || ctrlKey || metaKey
