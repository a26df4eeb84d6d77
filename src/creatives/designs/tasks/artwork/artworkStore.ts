import { createStore } from 'zustand/vanilla'
import type { PictureToReplace } from './generatedArtwork.ts'

/** State of the form for generating a picture, or for editing one of the open design. */
export interface ArtworkState {
  action: 'generate' | 'edit'
  /** ID of the object whose picture the user wants to change. Null for a new picture. */
  sourceObjectId: string | null
  /** ID of the file with the generated picture. */
  resultFileId: number | null
  /** The original picture on the page, which the generated one can replace. */
  pictureToReplace: PictureToReplace | null
  /** Incremented each time the user asks to edit a picture, which expands the form for it. */
  editRequestCount: number
}

const INITIAL_STATE: ArtworkState = {
  action: 'generate',
  sourceObjectId: null,
  resultFileId: null,
  pictureToReplace: null,
  editRequestCount: 0,
}

export const createArtworkStore = () => createStore<ArtworkState>(() => INITIAL_STATE)
