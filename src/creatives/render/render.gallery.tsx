/*
 * Provides gallery examples of design rendering: one sample page is shown as a still picture and,
 * with an animation preset added, in a player with controls. The same page data feeds both, so a
 * change to it affects both examples.
 */
import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import { defaultEffect } from '../document/effects.ts'
import { newCreativeDocument } from '../document/pages.ts'
import type { DesignElement, DesignPage } from '../document/records.ts'
import { AnimationPreviewPlayer } from './AnimationPreviewPlayer.tsx'
import { CreativeCardArt } from './CreativeCardArt.tsx'

const NAVY = '#16324f'
const AMBER = '#f5a623'

/**
 * Fills in an id from the array position, an empty name and a navy fill. The element is spread
 * last, so its own values win.
 */
const createSampleDesignElements = (elements: Partial<DesignElement>[]) =>
  elements.map((element, index) => ({ id: `${index}`, name: '', fill: NAVY, ...element }))

/**
 * The circle reaches beyond the top and right edges, 430 + 260 being more than 600, and so shows
 * the clipping. The rectangle's radius of 25 is half its height, which makes it a pill with only a
 * border.
 */
const FLYER: DesignPage = {
  ...newCreativeDocument(),
  title: 'Storm season',
  width: 600,
  height: 400,
  background: '#f7f4ee',
  elements: createSampleDesignElements([
    { type: 'ellipse', x: 430, y: -90, width: 260, height: 260, fill: AMBER },
    {
      ...{ type: 'path', x: 40, y: 300, width: 520, height: 60, rotation: -2 },
      path: {
        points: [
          [0, 0.5],
          [0.5, 0.5],
          [1, 0.5],
        ],
        handles: [null, { in: [0.25, -0.5], out: [0.75, 1.5] }, null],
        ...{ closed: false, stroke: AMBER, stroke_width: 6, dash: 0, gap: 12 },
      },
    },
    {
      ...{ type: 'text', text: 'Dry by tonight', wrap: true, bold: true },
      ...{ x: 40, y: 60, width: 300, height: 160, font_size: 64, line_height: 1.1 },
      text_colors: [{ start: 0, end: 3, color: AMBER }],
      effects: { ...defaultEffect('shadow'), color: NAVY },
    },
    {
      ...{ type: 'rect', x: 40, y: 240, width: 200, height: 50, radius: 25, fill_enabled: false },
      border: { color: NAVY, width: 3, dash: 0, gap: 0 },
    },
  ]) as DesignElement[],
}

export default {
  title: 'Designs',
  examples: {
    'A page': () => <CreativeCardArt page={FLYER} />,
    'In motion': () => (
      <AnimationPreviewPlayer
        document={{ ...newCreativeDocument(), ...FLYER, animation: { preset: 'energetic' } }}
        controls
      />
    ),
  },
} satisfies GalleryEntry
