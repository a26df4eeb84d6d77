/*
 * Builds two small groups of elements on a square canvas, each pairing a shape with the text that
 * goes on it. Positions are those on the full canvas, not relative to the group.
 */
import type { DesignElement } from '../../../src/creatives/document/records.ts'

const [NAVY, AMBER, PAPER] = ['#16324f', '#f5a623', '#f7f4ee']

/**
 * The ID is the name in lowercase, so names have to be unique within a component. The cast is
 * needed because the type of the element is only added by the caller.
 */
const createElementBase = (name: string, [x, y, width, height]: number[], fill: string) =>
  ({ id: name.toLowerCase(), name, x, y, width, height, fill, locked: false }) as DesignElement

/**
 * Wraps the elements in a complete document that belongs to no company or project.
 */
const createDesignComponent = (title: string, elements: object[]) => ({
  ...{ width: 1080, height: 1080, background: PAPER, schema: 'qv_creative_v1', title, elements },
  ...{ brief: '', notes: '', company_id: null, project_id: null },
})

/**
 * Creates sample components: groups of design elements, such as a contact line, that are used in
 * several designs.
 */
export const createSampleDesignComponents = () => [
  createDesignComponent('Contact line', [
    { ...createElementBase('Field', [90, 900, 620, 110], NAVY), type: 'rect', radius: 55 },
    {
      ...createElementBase('Phone', [90, 928, 620, 60], PAPER),
      ...{ type: 'text', text: '(555) 010-0100', font: 'Arial', font_size: 48 },
      ...{ bold: true, align: 'center', wrap: true },
    },
  ]),
  createDesignComponent('Free check badge', [
    { ...createElementBase('Disc', [720, 90, 270, 270], AMBER), type: 'ellipse' },
    {
      ...createElementBase('Words', [740, 165, 230, 130], NAVY),
      ...{ type: 'text', text: 'Free\nroof check', font: 'Arial', font_size: 42 },
      ...{ bold: true, align: 'center', line_height: 1.15 },
    },
  ]),
]
