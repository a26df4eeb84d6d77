import {
  dictionary,
  flag,
  id,
  list,
  optional,
  oneOf,
  object,
  text,
  withDefault,
  type Read,
} from '../../lib/read.ts'

/** Format in which an image is sent to a website. "original" sends the file unchanged. */
export type ImageFormat = 'original' | 'jpeg' | 'png'

const readRule = object({
  category: oneOf('style', 'venue', 'food', 'music', 'other'),
  topics: text,
})

/** Determines for which content an inspiration image is used. */
export type ReferenceImageRule = Read<typeof readRule>

/**
 * Options for the look of generated images, as stored by the service. Used for articles, pages,
 * events and newsletters.
 */
export const readImageOptions = object({
  image_use_brand: withDefault(flag, true),
  /**
   * ID of the selected brand kit. If it's null and `image_use_brand` is true, the service looks for
   * a matching one.
   */
  image_brand_id: optional(id),
  image_style: text,
  image_reference_ids: list(id),
  /** For which content each inspiration image is used, by the id of the image's file. */
  image_reference_rules: dictionary(readRule),
  image_format: oneOf('jpeg', 'png', 'original'),
})

export type ImageOptions = Read<typeof readImageOptions>

export const defaultImageOptions = (): ImageOptions => readImageOptions({})

/** The part of the options that contains the inspiration images. */
export type ReferenceImages = Pick<ImageOptions, 'image_reference_ids' | 'image_reference_rules'>

export const getReferenceImageFields = ({
  image_reference_ids,
  image_reference_rules,
}: ReferenceImages): ReferenceImages => ({ image_reference_ids, image_reference_rules })

export const NO_REFERENCES = getReferenceImageFields(defaultImageOptions())

/**
 * "auto" lets the service choose a matching brand kit, "none" uses no brand kit, and a number is
 * the id of a brand kit.
 */
export type BrandChoice = 'auto' | 'none' | number

export const getBrandKitChoice = ({ image_use_brand, image_brand_id }: ImageOptions): BrandChoice =>
  image_use_brand ? (image_brand_id ?? 'auto') : 'none'

export const toBrandKitFields = (choice: BrandChoice): Partial<ImageOptions> => ({
  image_use_brand: choice !== 'none',
  image_brand_id: typeof choice === 'number' ? choice : null,
})

const NEW_RULE: ReferenceImageRule = { category: 'style', topics: '' }

export const getReferenceImageRule = (
  references: ReferenceImages,
  fileId: number,
): ReferenceImageRule => references.image_reference_rules[fileId] ?? NEW_RULE

export const addReferenceImage = (
  references: ReferenceImages,
  fileId: number,
): ReferenceImages => ({
  image_reference_ids: [...references.image_reference_ids, fileId],
  image_reference_rules: { ...references.image_reference_rules, [fileId]: NEW_RULE },
})

export function setReferenceImageRule(
  { image_reference_rules: rules, ...references }: ReferenceImages,
  fileId: number,
  rule: ReferenceImageRule,
): ReferenceImages {
  return { ...references, image_reference_rules: { ...rules, [fileId]: rule } }
}

export function removeReferenceImage(references: ReferenceImages, fileId: number): ReferenceImages {
  const { [fileId]: _gone, ...rules } = references.image_reference_rules
  return {
    image_reference_ids: references.image_reference_ids.filter((other) => other !== fileId),
    image_reference_rules: rules,
  }
}
