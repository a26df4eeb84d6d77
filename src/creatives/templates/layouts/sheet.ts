import type { DesignFormatKey } from '../../document/formats.ts'
import type { StarterArtworkKey } from '../../document/starterArtwork.ts'
import type { Pen } from '../pen.ts'

/** What a layout can look like: three for every day, three of a kind for its format. */
export type LayoutStyle = 'studio' | 'editorial' | 'bold' | 'guide' | 'showcase' | 'atelier'

/** A format to be drawn in one style. */
export interface Sheet {
  pen: Pen
  format: DesignFormatKey
  style: LayoutStyle
  /** Begins a further page, as large as the first unless it says otherwise. */
  addPage: (title: string, size?: { width: number; height: number }) => Pen
  /** Tells the user what to mind. */
  note: (text: string) => void
}

export type DrawLayout = (sheet: Sheet) => void

/** The picture that each everyday style shows. */
export const PHOTOS: Record<'studio' | 'editorial' | 'bold', StarterArtworkKey> = {
  studio: 'home',
  editorial: 'interior',
  bold: 'abstract',
}

export const isEveryday = (style: LayoutStyle): style is keyof typeof PHOTOS => style in PHOTOS
