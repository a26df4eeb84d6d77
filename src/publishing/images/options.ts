import {
  dictionary,
  flag,
  id,
  list,
  maybe,
  oneOf,
  record,
  text,
  withDefault,
  type Read,
} from '../../lib/read.ts'

/** What is sent to a website: the original file, or a new copy in this format. */
export type ImageFormat = 'original' | 'jpeg' | 'png'

const readRule = record({
  category: oneOf('style', 'venue', 'food', 'music', 'other'),
  topics: text,
})

/** When an inspiration image is used. */
export type ReferenceRule = Read<typeof readRule>

/** How images for articles, pages, events and newsletters should look, as stored by the service. */
export const readImageOptions = record({
  image_use_brand: withDefault(flag, true),
  /** Null if the service looks for a matching brand kit. */
  image_brand_id: maybe(id),
  image_style: text,
  image_reference_ids: list(id),
  /** By the id of the file. */
  image_reference_rules: dictionary(readRule),
  image_format: oneOf('jpeg', 'png', 'original'),
})

export type ImageOptions = Read<typeof readImageOptions>

export const defaultImageOptions = (): ImageOptions => readImageOptions({})

/** The part of the options that contains the inspiration images. */
export type References = Pick<ImageOptions, 'image_reference_ids' | 'image_reference_rules'>

export const getReferences = ({
  image_reference_ids,
  image_reference_rules,
}: References): References => ({ image_reference_ids, image_reference_rules })

export const NO_REFERENCES = getReferences(defaultImageOptions())

/** The service looks for a matching brand kit, none is used, or the one with this id. */
export type BrandChoice = 'auto' | 'none' | number

export const getBrandChoice = ({ image_use_brand, image_brand_id }: ImageOptions): BrandChoice =>
  image_use_brand ? (image_brand_id ?? 'auto') : 'none'

export const chooseBrand = (choice: BrandChoice): Partial<ImageOptions> => ({
  image_use_brand: choice !== 'none',
  image_brand_id: typeof choice === 'number' ? choice : null,
})

const NEW_RULE: ReferenceRule = { category: 'style', topics: '' }

export const getRule = (references: References, fileId: number): ReferenceRule =>
  references.image_reference_rules[fileId] ?? NEW_RULE

export const addReference = (references: References, fileId: number): References => ({
  image_reference_ids: [...references.image_reference_ids, fileId],
  image_reference_rules: { ...references.image_reference_rules, [fileId]: NEW_RULE },
})

export function changeRule(
  { image_reference_rules: rules, ...references }: References,
  fileId: number,
  rule: ReferenceRule,
): References {
  return { ...references, image_reference_rules: { ...rules, [fileId]: rule } }
}

export function removeReference(references: References, fileId: number): References {
  const { [fileId]: _gone, ...rules } = references.image_reference_rules
  return {
    image_reference_ids: references.image_reference_ids.filter((other) => other !== fileId),
    image_reference_rules: rules,
  }
}
