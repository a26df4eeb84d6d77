import { BRAND_TEXTS } from '../../../creatives/index.ts'
import { fieldsOf, id, list, record, text, type Fields, type Read } from '../../../lib/read.ts'

const readFile = record({ id, name: text, mime: text, notes: text })

export type BrandFile = Read<typeof readFile>

/** A brand kit at the time it was shared. */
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

/** Returns the sections of a brand kit, without empty ones. */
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
        ...labelled(typography, BRAND_TEXTS.typography),
      ],
    },
    {
      title: 'Mission & messaging',
      pairs: labelled(messaging, BRAND_TEXTS.messaging),
    },
    {
      title: 'Brand rules',
      pairs: labelled(guidelines, BRAND_TEXTS.guidelines),
    },
    {
      title: 'Visual identity',
      pairs: labelled(identity, BRAND_TEXTS.identity),
    },
    { title: 'Color specifications', pairs: colours(snapshot) },
    { title: 'Artwork usage', pairs: artwork(snapshot) },
  ].filter(({ pairs }) => pairs.length > 0)
}

/** Returns the fields that contain text, in the order of their labels. */
const labelled = (fields: Fields, labels: Record<string, string>): Pair[] =>
  Object.entries(labels).flatMap(([field, label]) => {
    const said = text(fields[field])
    return said.trim() ? [[label, said] as const] : []
  })

function colours({ palette, colors }: BrandSnapshot): Pair[] {
  if (palette.length === 0) return colors.map((colour, index) => [`Color ${index + 1}`, colour])
  return palette.map(({ name, hex, role, cmyk, pantone, print_notes }, index) => {
    const lines = [
      hex,
      role && `Role: ${role}`,
      cmyk.length > 0 && `CMYK: ${cmyk.join(' / ')}`,
      pantone && `Pantone: ${pantone}`,
      print_notes,
    ]
    return [name || `Color ${index + 1}`, lines.filter(Boolean).join('\n')]
  })
}

const artwork = ({ files }: BrandSnapshot): Pair[] =>
  files.flatMap(({ name, notes }) => (notes.trim() ? [[name, notes] as const] : []))
