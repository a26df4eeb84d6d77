import { getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { flag, id, list, optional, number, object, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { campaignRequest } from '../campaigns.ts'
import { sendDeleteRequest, sendUpdateRequest } from '../writeRequests.ts'

const readAsset = object({
  id,
  type: text,
  content: text,
  source_thread_id: optional(number),
  source_message_id: optional(number),
  source_content_sha256: text,
  variant_label: optional(text),
  is_winner: flag,
  created_at: text,
  asset_metadata: optional(
    object({
      my_files_file_id: number,
      size_label: text,
      size_preset: text,
      provider: text,
      model: text,
    }),
  ),
})
export type Asset = Read<typeof readAsset>

/**
 * Reads the limits for reference photos, such as their number and size. Without limits, images can
 * only be generated from a description.
 */
const readLimits = object({
  limit: number,
  accepted_mimes: list(text),
  max_bytes: number,
  max_total_bytes: number,
})
export type PhotoLimits = Read<typeof readLimits>

const readAssets = object({ assets: list(readAsset), image_references: optional(readLimits) })

export const loadCampaignAssets = (campaignId: number, signal: AbortSignal) =>
  campaignRequest(path`/${campaignId}/assets`, {
    signal,
    read: readAssets,
    ...getDefaultErrorMessageOptions('Campaign assets could not be loaded.'),
  })

export const deleteCampaignAsset = (campaignId: number, assetId: number) =>
  sendDeleteRequest(path`/${campaignId}/assets/${assetId}`, {
    unconfirmedMessage: 'The Campaign API did not verify that the asset was removed.',
    fallbackMessage: 'The campaign asset could not be removed.',
  })

/**
 * A change of a saved text or image. Its two fields are saved separately, so that quick edits don't
 * overwrite each other.
 */
export type AssetChange = Pick<Asset, 'variant_label'> | Pick<Asset, 'is_winner'>

export const updateCampaignAsset = (campaignId: number, assetId: number, change: AssetChange) =>
  sendUpdateRequest(path`/${campaignId}/assets/${assetId}`, {
    method: 'PUT',
    json: toRequestFields(change),
    readConfirmation: object({
      asset: (value) => {
        const asset = readAsset(value)
        // A response with another asset doesn't confirm the change.
        return asset?.id === assetId ? asset : undefined
      },
    }),
    unconfirmedMessage: 'The Campaign API did not return the updated asset.',
    fallbackMessage: 'The campaign asset could not be updated.',
  }).then(({ asset }) => asset)

/** The service expects 1 or 0 instead of true or false. */
const toRequestFields = (change: AssetChange) =>
  'is_winner' in change ? { is_winner: change.is_winner ? 1 : 0 } : change

const ASSET_TYPES: Readonly<Record<string, string | undefined>> = {
  general: 'General',
  headline: 'Headline',
  description: 'Description',
  ad_copy: 'Ad Copy',
  keyword: 'Keywords',
  negative_keyword: 'Negative Keywords',
  audience: 'Audience',
  image_prompt: 'Image Prompt',
  landing_page_note: 'Landing Page',
  competitor_note: 'Competitor Notes',
  image_generated: 'Generated Images',
  video_generated: 'Generated Videos',
  utm_link: 'UTM Links',
}

export const getAssetTypeLabel = (type: string): string =>
  (Object.hasOwn(ASSET_TYPES, type) && ASSET_TYPES[type]) || type

export const isGeneratedMediaAssetType = (type: string) =>
  type === 'image_generated' || type === 'video_generated'

export const COPY_TYPES = [
  { value: 'headline', label: 'Headlines (≤30 chars)' },
  { value: 'description', label: 'Descriptions (≤90 chars)' },
  { value: 'ad_copy', label: 'Full ad copy variants' },
  { value: 'keyword', label: 'Keywords' },
  { value: 'negative_keyword', label: 'Negative keywords' },
  { value: 'audience', label: 'Audience targeting' },
  { value: 'image_prompt', label: 'Image prompts' },
  { value: 'landing_page_note', label: 'Landing page notes' },
  { value: 'competitor_note', label: 'Competitor notes' },
]

export const IMAGE_SHAPES = [
  { value: 'square', label: 'Square 1:1 — IG feed, Meta square' },
  { value: 'landscape', label: 'Landscape 16:9 — Meta link, Google display' },
  { value: 'portrait', label: 'Portrait 4:5 — IG portrait' },
  { value: 'vertical', label: 'Vertical 9:16 — Stories, Reels, TikTok' },
  { value: 'wide', label: 'Wide 16:9 — YouTube, banners' },
]

/** Groups a campaign's texts and images by type, in the order in which the types first occur. */
export function groupAssetsByType(assets: readonly Asset[]): { type: string; assets: Asset[] }[] {
  const groups = new Map<string, Asset[]>()
  for (const asset of assets) groups.set(asset.type, [...(groups.get(asset.type) ?? []), asset])
  return [...groups].map(([type, groupAssets]) => ({ type, assets: groupAssets }))
}
