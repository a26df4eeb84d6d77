/*
 * Keeps the ad texts and images of the campaigns in one table and answers the requests that list,
 * save, split, label, delete and generate them. Campaign ids from the address are looked up in the
 * campaigns feature, and generated pictures are stored through the files feature, so an image
 * asset holds just an address. Texts come in as one piece, as an assistant's answer to split by
 * its headings, or from the headline patterns. The table is returned at the end for use by other
 * code.
 */
import { createHash, randomUUID } from 'node:crypto'
import { refuse, type World } from '../../world/world.ts'
import { findIllustrationForTags } from '../creatives/pictures.ts'
import files, { getFileReadingState } from '../files/files.ts'
import campaigns from './campaigns.ts'
import { ASSETS } from './sample.ts'

interface Asset {
  id: number
  campaign_id: number
  type: string
  content: string
  source_thread_id: number | null
  source_message_id: number | null
  /**
   * Hash of the whole text that was submitted. Pieces split from one answer share it, so it
   * identifies their common source and not the single piece.
   */
  source_content_sha256: string | null
  variant_label: string | null
  is_winner: 0 | 1
  created_at: string
  /**
   * Filled for generated images, with the id of the stored file. Null for texts.
   */
  asset_metadata: object | null
}

const MB = 1024 * 1024
/**
 * Sent with the list of assets. The total matches the other limits: 4 photos of 8 MB make 32 MB.
 */
const PHOTOS = {
  limit: 4,
  accepted_mimes: ['image/jpeg', 'image/png', 'image/webp'],
  max_bytes: 8 * MB,
  max_total_bytes: 32 * MB,
}

/**
 * Endpoints for the texts and images of a campaign. To see an error message, enter a prompt that
 * contains "refuse".
 */
export default function campaignPieces(world: World) {
  const { table } = world.use(campaigns)
  const storedFiles = world.use(files)
  const assets = world.table<Asset>({
    item: 'asset',
    // A function and not a constant, so that `created_at` is the time of the call.
    blank: () => ({
      source_thread_id: null,
      source_message_id: null,
      source_content_sha256: null,
      variant_label: null,
      is_winner: 0,
      asset_metadata: null,
      created_at: new Date().toISOString(),
    }),
    // Higher ids come first. Code that adds several texts in reading order therefore adds them in
    // reverse.
    sort: (a, b) => b.id - a.id,
    check: { content: (content) => !content?.trim() && 'There’s nothing to save.' },
  })
  const sample = table.all().find(({ name }) => name === 'Spring roof check')
  // Reversed, so that the first entry of ASSETS is added last and heads the list. Without the
  // sample campaign, the assets get the campaign id 0.
  for (const [type, content, label = null] of ASSETS.toReversed())
    assets.add({ type, content, variant_label: label, campaign_id: sample?.id ?? 0 })

  world.on('GET /api/campaigns/:id/assets', ({ params }) => {
    // The id is taken from the stored campaign because the one in `params` is text, which would
    // never strictly equal the numeric `campaign_id`.
    const { id } = table.get(params.id)
    return {
      assets: assets.all().filter(({ campaign_id }) => campaign_id === id),
      image_references: PHOTOS,
    }
  })

  const getAssetSourceFields = ({
    content,
    source_thread_id,
    source_message_id,
  }: Partial<Asset>) => ({
    source_thread_id: source_thread_id ?? null,
    source_message_id: source_message_id ?? null,
    source_content_sha256: createHash('sha256')
      .update(content ?? '')
      .digest('hex'),
  })
  // Takes only the type, the content and the source fields from the request. An `id` or
  // `is_winner` in the body has no effect.
  world.on('POST /api/campaigns/:id/assets', ({ params, json }) => {
    const input = json<Asset>()
    const { type = 'general', content = '' } = input
    const campaign_id = table.get(params.id).id
    return {
      success: true,
      asset: assets.add({ ...getAssetSourceFields(input), type, content, campaign_id }),
    }
  })
  world.on('POST /api/campaigns/:id/parse-assets', ({ params, json }) => {
    const input = json<Asset>()
    // Hashes the answer before it is split, so that the pieces can be traced to the full text.
    const source = getAssetSourceFields(input)
    const campaign_id = table.get(params.id).id
    const pieces = splitIntoTypedAdTexts(input.content ?? '')
    for (const piece of pieces.toReversed()) assets.add({ ...source, ...piece, campaign_id })
    return { success: true, saved: pieces.length, rejected_items: 0, ...source }
  })
  // Compares with `undefined` instead of testing for truth, so that a label can be cleared with
  // null and a winner unset with 0. A field that isn't sent keeps its value.
  world.on('PUT /api/campaigns/:id/assets/:asset', ({ params, json }) => {
    const { variant_label, is_winner } = json<Asset>()
    return {
      success: true,
      asset: assets.change(params.asset, {
        ...(variant_label !== undefined && { variant_label }),
        ...(is_winner !== undefined && { is_winner }),
      }),
    }
  })
  world.on('DELETE /api/campaigns/:id/assets/:asset', ({ params }) => {
    assets.remove(params.asset)
  })

  world.on('POST /api/campaigns/:id/generate-text', ({ params, json }) => {
    const campaign = table.get(params.id)
    const {
      asset_type: type = 'headline',
      count = 5,
      prompt = '',
    } = json<{
      asset_type: string
      count: number
      prompt: string
    }>()
    if (/refuse/i.test(prompt))
      throw refuse(422, 'This text couldn’t be generated. Try a different description.')
    // Uses `||` so that an empty prompt also falls back to the campaign's name.
    const subject = prompt || campaign.name
    const newAssets = createAdHeadlines(subject, count).map((content) =>
      assets.add({ type, content, campaign_id: campaign.id }),
    )
    return { success: true, saved: newAssets.length, assets: newAssets.map(({ id }) => id) }
  })
  world.on('POST /api/campaigns/:id/generate-image', ({ params, json }) => {
    const campaign = table.get(params.id)
    const {
      prompt = '',
      size = 'square',
      reference_file_ids: photos = [],
    } = json<{
      prompt: string
      size: string
      reference_file_ids: number[]
    }>()
    if (/refuse/i.test(prompt))
      throw refuse(422, 'This image couldn’t be generated. Try a different description.')
    // Checked before anything is stored, so a refusal leaves neither a file nor an asset behind.
    if (photos.some((id) => !getFileReadingState(storedFiles.get(id)).ready))
      throw refuse(422, 'One of the photos isn’t ready yet.')
    const picture = new Uint8Array(findIllustrationForTags(prompt.toLowerCase()))
    const file = storedFiles.add({
      content: new File([picture], 'campaign-image.webp', { type: 'image/webp' }),
      title: prompt.slice(0, 60),
      origin: 'outputs',
      madeFrom: photos,
    })
    // The file must be added first, because its id is part of the address that becomes the asset's
    // content.
    const address = `/api/files/${file.id}/preview`
    const asset = assets.add({
      type: 'image_generated',
      content: address,
      campaign_id: campaign.id,
      asset_metadata: {
        my_files_file_id: file.id,
        size_label: size,
        size_preset: size,
        provider: 'Quorvin',
        model: 'studio-2',
      },
    })
    const operation_id = randomUUID()
    return {
      success: true,
      operation_id,
      tool_result: {
        status: 'succeeded',
        verification_level: 'postcondition_verified',
        operation_id,
      },
      asset_id: asset.id,
      file_id: file.id,
      sha256: createHash('sha256').update(picture).digest('hex'),
      download_url: `/api/files/${file.id}/download`,
      original_url: address,
      reference_file_ids: photos,
    }
  })
  return assets
}

const OPENINGS: ((subject: string) => string)[] = [
  (subject) => `${subject}: call us today`,
  (subject) => `Your neighbors trust us. ${subject}`,
  (subject) => `${subject}, done right`,
  (subject) => `Ask about ${subject}`,
  (subject) => `${subject} without the wait`,
]

/**
 * Goes through the openings in turn and marks the second round with "!". With a count of 7, index
 * 5 uses opening 5 % 5 = 0 again, as in "Free roof check: call us today!". Up to 10 headlines
 * differ from each other.
 */
export const createAdHeadlines = (subject: string, count: number): string[] =>
  Array.from(
    { length: count },
    (_, index) =>
      OPENINGS[index % OPENINGS.length]!(subject) + (index < OPENINGS.length ? '' : '!'),
  )

/**
 * The first match wins, so the order matters: "Negative keywords" also matches /keyword/ and would
 * get the wrong type if that entry came first.
 */
const KINDS: [words: RegExp, type: string][] = [
  [/negative/i, 'negative_keyword'],
  [/keyword/i, 'keyword'],
  [/headline/i, 'headline'],
  [/description/i, 'description'],
  [/audience/i, 'audience'],
  [/image|picture/i, 'image_prompt'],
  [/landing/i, 'landing_page_note'],
  [/competitor/i, 'competitor_note'],
  [/copy|ad text/i, 'ad_copy'],
]

/**
 * Splits an answer of the assistant into separate texts for ads. The type of each text depends on
 * the heading above it.
 */
function splitIntoTypedAdTexts(text: string): { type: string; content: string }[] {
  // Carries over from line to line until the next heading. Texts above the first heading stay
  // "general".
  let type = 'general'
  return text.split(/\n+/).flatMap((line) => {
    // Removes list numbers, bullets, quote marks and bold signs: "1. **Free roof check**" becomes
    // "Free roof check". A line such as "---" becomes empty and is dropped below.
    const words = line
      .replace(/^[\s#>*\-\d.]+/, '')
      .replaceAll('**', '')
      .trim()
    // Tests the original line, since `words` has already lost the signs that mark a heading: a
    // leading "#", a final colon, or bold type across the whole line.
    const isHeading = /^#|:\s*$|^\*\*.*\*\*:?\s*$/.test(line.trim())
    // A heading that matches no kind resets the type, so its texts don't inherit the previous one.
    if (isHeading) type = KINDS.find(([named]) => named.test(words))?.[1] ?? 'general'
    return words && !isHeading ? [{ type, content: words }] : []
  })
}
