import { BRAND_TEXT_LABELS } from '../../../creatives/index.ts'
import {
  toObjectOrEmpty,
  id,
  list,
  object,
  text,
  type Fields,
  type Read,
} from '../../../lib/read.ts'

const readFile = object({ id, name: text, mime: text, notes: text })

export type BrandFile = Read<typeof readFile>

/**
 * The contents of a brand kit when it was shared with a project. Later changes to the brand kit
 * aren't included.
 */
export const readBrandSnapshot = object({
  files: list(readFile),
  colors: list(text),
  palette: list(
    object({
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
  typography: toObjectOrEmpty,
  messaging: toObjectOrEmpty,
  guidelines: toObjectOrEmpty,
  identity: toObjectOrEmpty,
  details_notice: text,
})

export type BrandSnapshot = Read<typeof readBrandSnapshot>

type Pair = readonly [label: string, value: string]

/**
 * Returns the sections of a brand kit, such as "Typography & fonts", with their rules. Leaves out
 * empty sections.
 */
export function getBrandGuideSections(snapshot: BrandSnapshot): { title: string; pairs: Pair[] }[] {
  const { typography, messaging, guidelines, identity } = snapshot
  return [
    {
      title: 'Typography & fonts',
      pairs: [
        ...getFilledFieldsWithLabels(typography, {
          heading_reference: 'Headline brand font',
          body_reference: 'Body brand font',
        }),
        ...getFilledFieldsWithLabels(snapshot, {
          heading_font: 'Headline font used in designs',
          body_font: 'Body font used in designs',
        }),
        ...getFilledFieldsWithLabels(typography, BRAND_TEXT_LABELS.typography),
      ],
    },
    {
      title: 'Mission & messaging',
      pairs: getFilledFieldsWithLabels(messaging, BRAND_TEXT_LABELS.messaging),
    },
    {
      title: 'Brand rules',
      pairs: getFilledFieldsWithLabels(guidelines, BRAND_TEXT_LABELS.guidelines),
    },
    {
      title: 'Visual identity',
      pairs: getFilledFieldsWithLabels(identity, BRAND_TEXT_LABELS.identity),
    },
    { title: 'Color specifications', pairs: getColorDetails(snapshot) },
    { title: 'Artwork usage', pairs: getBrandFileNotes(snapshot) },
  ].filter(({ pairs }) => pairs.length > 0)
}

/**
 * Returns pairs of a label and a text for the fields that have a text, in the order of `labels`.
 */
const getFilledFieldsWithLabels = (fields: Fields, labels: Record<string, string>): Pair[] =>
  Object.entries(labels).flatMap(([field, label]) => {
    const fieldText = text(fields[field])
    return fieldText.trim() ? [[label, fieldText] as const] : []
  })

function getColorDetails({ palette, colors }: BrandSnapshot): Pair[] {
  if (palette.length === 0) return colors.map((color, index) => [`Color ${index + 1}`, color])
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

const getBrandFileNotes = ({ files }: BrandSnapshot): Pair[] =>
  files.flatMap(({ name, notes }) => (notes.trim() ? [[name, notes] as const] : []))
