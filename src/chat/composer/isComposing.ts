import type { KeyboardEvent } from 'react'

/** The press belongs to an input method. Some browsers tell of the one that confirms only by its code. */
export const isComposing = ({ nativeEvent }: KeyboardEvent): boolean =>
  nativeEvent.isComposing || nativeEvent.keyCode === 229
