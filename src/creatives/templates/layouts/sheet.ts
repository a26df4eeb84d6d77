import type { DesignFormatKey } from '../../document/formats.ts'
import type { StarterArtworkKey } from '../../document/starterArtwork.ts'
import type { Pen } from '../pen.ts'

/**
 * The style of a design layout. "studio", "editorial" and "bold" are the base styles. The other
 * three are variants, whose names and designs differ by format.
 */
export type LayoutStyle = 'studio' | 'editorial' | 'bold' | 'guide' | 'showcase' | 'atelier'

/**
 * Passed to the functions that draw layouts: the pen for the first page, the format, the style, and
 * functions for adding pages and notes.
 */
export interface Sheet {
  pen: Pen
  format: DesignFormatKey
  style: LayoutStyle
  /** Adds another page to the design. It has the size of the first page unless `size` is set. */
  addPage: (title: string, size?: { width: number; height: number }) => Pen
  /** Adds a note for the user to the notes of the design. */
  note: (text: string) => void
}

export type DrawLayout = (sheet: Sheet) => void

/** The main sample picture for each base style of the layouts. */
export const PHOTOS: Record<'studio' | 'editorial' | 'bold', StarterArtworkKey> = {
  studio: 'home',
  editorial: 'interior',
  bold: 'abstract',
}

export const isBaseStyle = (style: LayoutStyle): style is keyof typeof PHOTOS => style in PHOTOS
