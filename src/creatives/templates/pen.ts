import { contrastRatio } from '../../lib/colors.ts'
import { newElementId } from '../document/pages.ts'
import type { DesignElement, DesignPage, ImageElement, TextElement } from '../document/records.ts'
import {
  sampleArtworkName,
  starterArtworkUrl,
  type StarterArtworkKey,
} from '../document/starterArtwork.ts'

export interface Look {
  ink: string
  paper: string
  accent: string
  soft: string
  highlight: string
  /** Whether headings in the layout use Georgia in regular weight instead of Arial in bold. */
  isSerif: boolean
  motif: 'flower' | 'rays' | 'orbit'
  /** Name that the layout's horizontal lines have in the editor's list of layers. */
  rule: 'Rule' | 'Divider'
}

/** Position and size of an object, as fractions of the page's size from 0 to 1. */
export type Box = readonly [x: number, y: number, width: number, height: number]

type TextDetails = Partial<
  Pick<TextElement, 'align' | 'bold' | 'font' | 'letter_spacing' | 'line_height' | 'rotation'>
>

interface ShapeDetails {
  type?: 'rect' | 'ellipse'
  rotation?: number
  radius?: number
  opacity?: number
}

export type Pen = ReturnType<typeof createPagePen>

const MIN_SIZE = 6
const MAX_SIZE = 400
/** The minimum contrast ratio between large, bold text and its background. */
const MIN_CONTRAST = 3

const SMALL_CAPS = { font: 'Arial', bold: true } as const

/**
 * Returns functions that draw a layout's objects on a page, from back to front. Text sizes are
 * fractions of the page's width.
 */
export function createPagePen(page: DesignPage, look: Look) {
  const { width: W, height: H } = page
  const { ink, paper, accent, soft, highlight, isSerif } = look
  const aspectRatio = W / H

  const addElement = <Element extends DesignElement>(element: Element): Element => {
    page.elements.push(element)
    return element
  }
  const createObjectFromRelativeBox = (name: string, [x, y, width, height]: Box) => ({
    id: newElementId(),
    name,
    x: x * W,
    y: y * H,
    width: width * W,
    height: height * H,
    locked: false,
  })
  const addText = (
    name: string,
    text: string,
    box: Box,
    size: number,
    fill: string,
    details: TextDetails,
  ): TextElement =>
    addElement({
      ...createObjectFromRelativeBox(name, box),
      type: 'text',
      text,
      fill,
      font_size: Math.max(MIN_SIZE, Math.min(MAX_SIZE, size * W)),
      align: 'left',
      wrap: true,
      ...details,
    } as TextElement)

  /**
   * Adds a colored panel with a call to action. The text is centered vertically on pages of any
   * shape.
   */
  const drawCallToActionPanel = (text: string, box: Box, panelColor: string, textColor: string) => {
    const [x, y, width, height] = box
    const size = 0.024
    const topOffset = height / 2 - 0.64 * size * aspectRatio
    const textBox: Box = [x + 0.02, y + topOffset, width - 0.04, height - topOffset]
    pen.box('Action panel', box, panelColor)
    pen.heading('Action', text, textBox, size, textColor, SMALL_CAPS)
  }

  const pen = {
    page,
    look,
    box: (name: string, box: Box, fill = ink, details: ShapeDetails = {}) =>
      addElement({ ...createObjectFromRelativeBox(name, box), type: 'rect', fill, ...details }),
    heading: (
      name: string,
      text: string,
      box: Box,
      size = 0.035,
      fill = ink,
      details: TextDetails = {},
    ) =>
      addText(name, text, box, size, fill, {
        font: isSerif ? 'Georgia' : 'Arial',
        bold: !isSerif,
        line_height: 1.12,
        ...details,
      }),
    body: (
      name: string,
      text: string,
      box: Box,
      size = 0.022,
      fill = ink,
      details: TextDetails = {},
    ) =>
      addText(name, text, box, size, fill, {
        font: 'Arial',
        bold: false,
        line_height: 1.3,
        ...details,
      }),
    photo: (artwork: StarterArtworkKey, box: Box, details: { rotation?: number } = {}) =>
      addElement({
        ...createObjectFromRelativeBox('Replace photo', box),
        type: 'image',
        fill: soft,
        image: createSamplePicture(artwork),
        image_fit: 'cover',
        crop_x: 0.5,
        crop_y: 0.5,
        crop_zoom: 1,
        ...details,
      } as ImageElement),
    rule: (x: number, y: number, width: number, fill = accent) =>
      pen.box(look.rule, [x, y, width, Math.max(1 / H, 0.002)], fill),

    brandLine(text = 'YOUR COMPANY', fill = ink, y = 0.055) {
      pen.box('Brand accent', [0.065, y, 0.018, 0.022], accent)
      pen.heading('Company name', text, [0.1, y - 0.002, 0.82, 0.05], 0.023, fill, {
        ...SMALL_CAPS,
        letter_spacing: 1.2,
      })
    },
    label: (text: string, x = 0.065, y = 0.045, width = 0.87, fill = ink) =>
      pen.heading('Section label', text, [x, y, width, 0.035], 0.018, fill, {
        ...SMALL_CAPS,
        letter_spacing: 0.7,
      }),
    footer: (text = '[yourwebsite.com]  •  [phone]', fill = ink, y = 0.942) =>
      pen.body('Contact details', text, [0.065, y, 0.87, 0.04], 0.018, fill),
    callToAction(text = 'BOOK YOUR CONSULTATION', y = 0.84) {
      const [dark, light] = [ink, paper].map((color) => contrastRatio(color, accent) ?? 0)
      const fill = dark! < MIN_CONTRAST && light! > dark! ? paper : ink
      drawCallToActionPanel(text, [0.065, y, 0.87, 0.07], accent, fill)
    },
    action: (text: string, box: Box) => drawCallToActionPanel(text, box, ink, paper),

    /** Draws the layout's decoration, such as a flower. It stays round on pages of any shape. */
    motif(x: number, y: number, size: number, fill = accent) {
      const height = size * aspectRatio
      const addCircle = (name: string, radiusRatio: number, color: string, [cx, cy] = [x, y]) =>
        pen.box(
          name,
          [
            cx - radiusRatio * size,
            cy - radiusRatio * height,
            2 * radiusRatio * size,
            2 * radiusRatio * height,
          ],
          color,
          { type: 'ellipse' },
        )
      const drawCopiesAroundCircle = (
        count: number,
        distance: number,
        draw: (at: [number, number], k: number) => void,
      ) => {
        for (let k = 0; k < count; k++) {
          const angle = (2 * Math.PI * k) / count
          draw([x + distance * size * Math.cos(angle), y + distance * height * Math.sin(angle)], k)
        }
      }
      if (look.motif === 'orbit')
        for (let k = 0; k < 6; k++) addCircle('Orbit ring', 1 - 0.13 * k, k % 2 ? paper : fill)
      else if (look.motif === 'rays') {
        drawCopiesAroundCircle(12, 0.6, ([cx, cy], k) =>
          pen.box(
            'Sun ray',
            [cx - 0.055 * size, cy - 0.2 * height, 0.11 * size, 0.4 * height],
            fill,
            {
              rotation: k * 30 - 90,
            },
          ),
        )
        addCircle('Sun center', 0.3, highlight)
      } else {
        drawCopiesAroundCircle(8, 0.55, (at) => addCircle('Petal', 0.29, fill, at))
        addCircle('Flower center', 0.19, highlight)
      }
    },
    stripes([x, y, width, height]: Box, fill = accent) {
      for (let k = 0; k < 7; k++)
        pen.box('Print stripe', [x + (k * width) / 7, y, width / 18, height], fill)
    },
    badge(text: string, x: number, y: number, size: number) {
      const height = size * aspectRatio
      pen.box('Round badge', [x, y, size, height], highlight, { type: 'ellipse' })
      const textBox: Box = [x + 0.14 * size, y + 0.28 * height, 0.72 * size, 0.48 * height]
      pen.heading('Badge copy', text, textBox, 0.18 * size, ink, { ...SMALL_CAPS, align: 'center' })
    },
    services(items: readonly string[], x: number, y: number, width: number, step: number) {
      for (const [k, item] of items.entries()) {
        pen.label(`0${k + 1}`, x, y + k * step + 0.004, 0.065, accent)
        const textBox: Box = [x + 0.08, y + k * step, width - 0.08, 0.76 * step]
        pen.body('Service item', item, textBox, 0.024)
        pen.rule(x, y + (k + 1) * step - 0.015, width, soft)
      }
    },

    /**
     * Returns functions that add texts to a column, one below the other, until its space runs out.
     * Each text is as high as its lines. A heading leaves the fraction `reservedSpace` of the
     * column for the texts after it.
     */
    column(x: number, top: number, width: number, bottom: number, reservedSpace = 0) {
      let y = top
      const createTextAdder =
        (draw: typeof pen.heading, leading: number, bottomLimit: number) =>
        (name: string, text: string, size: number, fill?: string, details?: TextDetails) => {
          const line = size * aspectRatio
          const neededHeight = line * (1.08 + (estimateLineCount(text, width / size) - 1) * leading)
          const height = Math.min(neededHeight, Math.max(bottomLimit - y, line))
          draw(name, text, [x, y, width, height], size, fill, details)
          y += height + 0.45 * line
        }
      return {
        heading: createTextAdder(pen.heading, 1.12, bottom - reservedSpace),
        body: createTextAdder(pen.body, 1.3, bottom),
        skip: (part: number) => void (y += part),
      }
    },
  }
  return pen
}

/** Estimates how many lines a text needs, based on average letter widths. */
function estimateLineCount(text: string, lettersPerLine: number): number {
  const estimateLineWidth = (line: string) =>
    Array.from(line).reduce((sum, letter) => sum + (/[A-ZMW@—]/.test(letter) ? 0.72 : 0.53), 0)
  return text
    .split('\n')
    .reduce(
      (count, line) => count + Math.max(1, Math.ceil(estimateLineWidth(line) / lettersPerLine)),
      0,
    )
}

/**
 * Returns one of the included sample pictures. It is copied to the user's files when a design uses
 * it.
 */
export const createSamplePicture = (key: StarterArtworkKey) => ({
  data_uri: starterArtworkUrl(key),
  name: sampleArtworkName(key),
  width: 1536,
  height: 1024,
})
