import { fieldsOf, id, list, record, text, type Fields, type Read } from '../../../lib/read.ts'

const readFile = record({ id, name: text, mime: text, notes: text })

export type BrandFile = Read<typeof readFile>

/** A brand kit as it was when it was shared. */
export const readBrandSnapshot = record({
  files: list(readFile),
  colors: list(text),
  palette: list(
    record({
      name: text,
      hex: text,
      role: text,
      cmyk: list(text),
      pantone: text,
      print_notes: text,
    }),
  ),
  heading_font: text,
  body_font: text,
  typography: fieldsOf,
  messaging: fieldsOf,
  guidelines: fieldsOf,
  identity: fieldsOf,
  details_notice: text,
})

export type BrandSnapshot = Read<typeof readBrandSnapshot>

type Pair = readonly [label: string, value: string]

/** What a brand kit says, part by part; those that say nothing are left out. */
export function brandGuide(snapshot: BrandSnapshot): { title: string; pairs: Pair[] }[] {
  const { typography, messaging, guidelines, identity } = snapshot
  return [
    {
      title: 'Typography & fonts',
      pairs: [
        ...labelled(typography, {
          heading_reference: 'Headline brand font',
          body_reference: 'Body brand font',
        }),
        ...labelled(snapshot, {
          heading_font: 'Headline font used in designs',
          body_font: 'Body font used in designs',
        }),
        ...labelled(typography, {
          hierarchy: 'Font hierarchy & sizes',
          bold: 'Bold usage',
          italic: 'Italic usage',
          condensed: 'Condensed styles',
          usage: 'Other typography rules',
        }),
      ],
    },
    {
      title: 'Mission & messaging',
      pairs: labelled(messaging, {
        mission_statement: 'Mission statement',
        personality: 'Brand personality',
        tone: 'Tone & writing style',
        vocabulary: 'Preferred / avoided vocabulary',
        examples: 'Example phrases',
        short_description: 'Short company description',
        boilerplate: 'Company boilerplate',
        tagline: 'Tagline',
        elevator_pitch: 'Elevator pitch',
      }),
    },
    {
      title: 'Brand rules',
      pairs: labelled(guidelines, {
        clear_space: 'Logo clear space',
        minimum_size: 'Minimum logo size',
        dos: 'Do',
        donts: 'Do not',
      }),
    },
    {
      title: 'Visual identity',
      pairs: labelled(identity, {
        photography: 'Photography style',
        icons: 'Icon style',
        patterns: 'Background patterns',
        illustrations: 'Illustration style',
      }),
    },
    { title: 'Color specifications', pairs: colours(snapshot) },
    { title: 'Artwork usage', pairs: artwork(snapshot) },
  ].filter(({ pairs }) => pairs.length > 0)
}

/** The fields that hold words, in the order of their labels. */
const labelled = (fields: Fields, labels: Record<string, string>): Pair[] =>
  Object.entries(labels).flatMap(([field, label]) => {
    const said = text(fields[field])
    return said.trim() ? [[label, said] as const] : []
  })

function colours({ palette, colors }: BrandSnapshot): Pair[] {
  if (palette.length === 0) return colors.map((colour, place) => [`Color ${place + 1}`, colour])
  return palette.map(({ name, hex, role, cmyk, pantone, print_notes }, place) => {
    const lines = [
      hex,
      role && `Role: ${role}`,
      cmyk.length > 0 && `CMYK: ${cmyk.join(' / ')}`,
      pantone && `Pantone: ${pantone}`,
      print_notes,
    ]
    return [name || `Color ${place + 1}`, lines.filter(Boolean).join('\n')]
  })
}

const artwork = ({ files }: BrandSnapshot): Pair[] =>
  files.flatMap(({ name, notes }) => (notes.trim() ? [[name, notes] as const] : []))
