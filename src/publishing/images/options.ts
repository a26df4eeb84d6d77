import { byName, flag, id, list, maybe, oneOf, record, text, type Read } from '../../lib/read.ts'

/** What is sent to a website: the file as it is, or a fresh copy of its picture. */
export type ImageFormat = 'original' | 'jpeg' | 'png'

const readRule = record({
  category: oneOf('style', 'venue', 'food', 'music', 'other'),
  topics: text,
})

/** When an inspiration image counts. */
export type ReferenceRule = Read<typeof readRule>

/** How pictures for articles, pages, events and newsletters are to look, as the service keeps it. */
export const readImageOptions = record({
  image_use_brand: (value: unknown) => maybe(flag)(value) ?? true,
  /** None while the service looks for a matching brand kit itself. */
  image_brand_id: maybe(id),
  image_style: text,
  image_reference_ids: list(id),
  /** By the id of the file. */
  image_reference_rules: byName(readRule),
  image_format: oneOf('jpeg', 'png', 'original'),
})

export type ImageOptions = Read<typeof readImageOptions>

export const defaultImageOptions = (): ImageOptions => readImageOptions({})

/** The inspiration images among the options. */
export const referencesOf = ({ image_reference_ids, image_reference_rules }: ImageOptions) => ({
  image_reference_ids,
  image_reference_rules,
})

export const NO_REFERENCES = referencesOf(defaultImageOptions())

/** The service looks for a kit that fits, none counts, or this one. */
export type BrandChoice = 'auto' | 'none' | number

export const brandOf = ({ image_use_brand, image_brand_id }: ImageOptions): BrandChoice =>
  image_use_brand ? (image_brand_id ?? 'auto') : 'none'

export const chooseBrand = (choice: BrandChoice): Partial<ImageOptions> => ({
  image_use_brand: choice !== 'none',
  image_brand_id: typeof choice === 'number' ? choice : null,
})

export const ruleOf = (options: ImageOptions, fileId: number): ReferenceRule =>
  options.image_reference_rules[fileId] ?? { category: 'style', topics: '' }

export const addReference = (options: ImageOptions, fileId: number): Partial<ImageOptions> => ({
  image_reference_ids: [...options.image_reference_ids, fileId],
  ...changeRule(options, fileId, {}),
})

export function changeRule(
  options: ImageOptions,
  fileId: number,
  change: Partial<ReferenceRule>,
): Partial<ImageOptions> {
  const rule = { ...ruleOf(options, fileId), ...change }
  return { image_reference_rules: { ...options.image_reference_rules, [fileId]: rule } }
}

export function removeReference(options: ImageOptions, fileId: number): Partial<ImageOptions> {
  const { [fileId]: _gone, ...rules } = options.image_reference_rules
  return {
    image_reference_ids: options.image_reference_ids.filter((other) => other !== fileId),
    image_reference_rules: rules,
  }
}
