import { useState } from 'react'
import { useStableCallback } from '../../kit/data/index.ts'
import { createSaver, type SaverOptions } from './createSaver.ts'

/** The press of a "Save" button; that one is a `type="submit"`, which can be pressed again while it is busy. */
export function useSaver(options: SaverOptions): () => Promise<boolean> {
  const latest = useStableCallback(() => options)
  const [press] = useState(() => createSaver(latest))
  return press
}
