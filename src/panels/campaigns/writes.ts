import { patchLatestRecord } from '../../kit/data/index.ts'
import { isSuccessResponse, RequestError } from '../../lib/http.ts'
import { rethrowVersionErrorAsConflict } from '../../lib/rethrowVersionErrorAsConflict.ts'
import {
  toObjectOrEmpty,
  flag,
  id,
  isObjectWithFields,
  list,
  toArrayOrEmpty,
  number,
  object,
  toObjectList,
  text,
  type Fields,
  type Reader,
} from '../../lib/read.ts'
import {
  createIdempotentClient,
  type IdempotentClient,
  type IdempotentOptions,
} from '../../lib/retryIds.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { path } from '../../lib/urls.ts'
import { readAsset, type TextRequest } from './assets/assets.ts'
import {
  readCampaign,
  readChannel,
  request,
  type Campaign,
  type CampaignDraft,
  type Channel,
  type ChannelDraft,
} from './campaigns.ts'
import { readLink, type LinkDraft } from './links/links.ts'
import { readEntry } from './log/log.ts'
import {
  readEvidence,
  readImport,
  readReview,
  type Evidence,
  type ImportResult,
} from './performance/performance.ts'

const once = createIdempotentClient(request)

interface WriteOptions<Answer> extends IdempotentOptions {
  /** Reads the part of the response that proves that the request has worked. */
  readConfirmation: Reader<Answer>
  /**
   * Error message if the response doesn't confirm that the request has worked. Clicking again then
   * retries the same request instead of sending a new one.
   */
  unconfirmedMessage: string
}

const createWriteFunction =
  (kind: keyof IdempotentClient) =>
  <Answer>(
    address: string,
    { readConfirmation, unconfirmedMessage, ...options }: WriteOptions<Answer>,
  ) =>
    once[kind](address, {
      formatId: (id) => `campaign-panel-${id}`,
      isSuccess: isSuccessResponse,
      unreadable: unconfirmedMessage,
      ...options,
      read: readConfirmation,
    })
const create = createWriteFunction('create')
const update = createWriteFunction('update')

const mustBeTrue: Reader<true | undefined> = (value) => (value === true ? true : undefined)
const readSuccess = object({ success: mustBeTrue })

const CAMPAIGN_SAVE_OPTIONS = {
  readConfirmation: object({ campaign: readCampaign }),
  unconfirmedMessage: 'The Campaign API did not return the saved campaign.',
  fallbackMessage: 'The campaign could not be saved. Your changes have been kept.',
}

export const createCampaign = (draft: CampaignDraft): Promise<Campaign> =>
  create('', {
    ...CAMPAIGN_SAVE_OPTIONS,
    json: { ...replaceEmptyDatesWithNull(draft), overall_status: 'planning' },
  }).then(({ campaign }) => campaign)

export const updateCampaign = (id: number, changed: Partial<CampaignDraft>): Promise<Campaign> =>
  patchLatestRecord(
    () => loadStoredCampaign(id),
    replaceEmptyDatesWithNull(changed),
    (json) =>
      update(path`/${id}`, { ...CAMPAIGN_SAVE_OPTIONS, method: 'PUT', json, identity: changed }),
  ).then(({ campaign }) => campaign)

/** Loads all fields of a campaign unchanged, because an update has to send all of them. */
const loadStoredCampaign = (id: number): Promise<Fields> =>
  request(path`/${id}`, { fallbackMessage: CAMPAIGN_SAVE_OPTIONS.fallbackMessage }).then(
    ({ campaign }) => toObjectOrEmpty(campaign),
  )

/** Replaces empty dates of a campaign with null. Other empty texts are sent as they are. */
const replaceEmptyDatesWithNull = <Draft extends object>(draft: Draft): Fields =>
  Object.fromEntries(
    Object.entries(draft).map(([name, value]) => [
      name,
      value === '' && name.endsWith('_date') ? null : value,
    ]),
  )

const CHANNEL_SAVE_OPTIONS = {
  readConfirmation: object({ platform: readChannel }),
  unconfirmedMessage: 'The Campaign API did not return the saved channel.',
  fallbackMessage: 'The campaign channel could not be saved. Your changes have been kept.',
}

export const createCampaignChannel = (campaignId: number, draft: ChannelDraft): Promise<Channel> =>
  create(path`/${campaignId}/platforms`, {
    ...CHANNEL_SAVE_OPTIONS,
    json: { ...replaceEmptyDatesWithNull(draft), isNew: true },
  }).then(({ platform }) => platform)

export const updateCampaignChannel = (
  campaignId: number,
  channelId: number,
  changed: Partial<ChannelDraft>,
): Promise<Channel> =>
  patchLatestRecord(
    async () => {
      const { platforms } = await loadStoredCampaign(campaignId)
      const channel = toObjectList(platforms).find((each) => Number(each['id']) === channelId)
      if (!channel) throw new RequestError('This channel no longer exists.', 'http', 404)
      return channel
    },
    replaceEmptyDatesWithNull(changed),
    (json) =>
      update(path`/${campaignId}/platforms/${channelId}`, {
        ...CHANNEL_SAVE_OPTIONS,
        method: 'PUT',
        json,
        identity: changed,
      }),
  ).then(({ platform }) => platform)

export const deleteChannel = (campaignId: number, channelId: number) =>
  sendDeleteRequest(path`/${campaignId}/platforms/${channelId}`, {
    unconfirmedMessage: 'The Campaign API did not verify that the channel was removed.',
    fallbackMessage: 'The campaign channel could not be removed.',
  })

/**
 * Deletes a record. If the record no longer exists, the request succeeds even without a
 * confirmation.
 */
const sendDeleteRequest = (
  address: string,
  messages: { unconfirmedMessage: string; fallbackMessage: string },
) => update(address, { method: 'DELETE', readConfirmation: readSuccess, ...messages })

export const archiveCampaign = (id: number) =>
  update(path`/${id}`, {
    // `restoreCampaign` has the same subject. Otherwise, archiving a campaign again after a restore
    // could count as a retry of the first request.
    subject: ['archived', id],
    method: 'DELETE',
    readConfirmation: object({ success: mustBeTrue, archived: mustBeTrue }),
    unconfirmedMessage: 'The Campaign API did not verify the archive.',
    fallbackMessage: 'The campaign could not be archived.',
  })

export const restoreCampaign = (id: number) =>
  update(path`/${id}/unarchive`, {
    subject: ['archived', id],
    json: {},
    readConfirmation: object({ success: mustBeTrue, restored: mustBeTrue }),
    unconfirmedMessage: 'The Campaign API did not verify the restore.',
    fallbackMessage: 'The campaign could not be restored.',
  })

export const deleteCampaignAsset = (campaignId: number, assetId: number) =>
  sendDeleteRequest(path`/${campaignId}/assets/${assetId}`, {
    unconfirmedMessage: 'The Campaign API did not verify that the asset was removed.',
    fallbackMessage: 'The campaign asset could not be removed.',
  })

export const updateCampaignAsset = (
  campaignId: number,
  assetId: number,
  json: { variant_label: string | null } | { is_winner: 0 | 1 },
) =>
  update(path`/${campaignId}/assets/${assetId}`, {
    method: 'PUT',
    json,
    readConfirmation: object({
      asset: (value) => {
        const asset = readAsset(value)
        return asset?.id === assetId ? asset : undefined
      },
    }),
    unconfirmedMessage: 'The Campaign API did not return the updated asset.',
    fallbackMessage: 'The campaign asset could not be updated.',
  }).then(({ asset }) => asset)

export const addCampaignNote = (campaignId: number, content: string) =>
  create(path`/${campaignId}/log`, {
    json: { content, entry_type: 'manual_note' },
    readConfirmation: object({ entry: readEntry }),
    unconfirmedMessage: 'The Campaign API did not return the saved note.',
    fallbackMessage: 'The campaign note could not be added. Your note has been kept.',
  }).then(({ entry }) => entry)

export function importAdReport(campaignId: number, file: File): Promise<ImportResult> {
  const form = new FormData()
  form.set('file', file)
  return create(path`/${campaignId}/performance/import`, {
    form,
    readConfirmation: (answer) =>
      toObjectOrEmpty(answer)['success'] === true ? readImport(answer) : undefined,
    unconfirmedMessage: 'The Campaign API did not verify the import result.',
    fallbackMessage: 'The performance import failed.',
  })
}

/**
 * Saves the goal of a campaign. `previousObjective` is the goal before the user edited it. The
 * service rejects the request if a colleague has changed the goal since.
 */
export const saveCampaignGoal = (
  id: number,
  objective: string,
  previousObjective: string,
): Promise<Campaign> =>
  update(path`/${id}`, {
    method: 'PUT',
    json: { objective, expected_objective: previousObjective },
    identity: objective,
    readConfirmation: object({
      campaign: (value) => {
        const campaign = readCampaign(value)
        return campaign?.id === id ? campaign : undefined
      },
    }),
    unconfirmedMessage: 'The saved campaign could not be verified. Refresh before retrying.',
    fallbackMessage: 'The goal could not be saved. Your draft is still here.',
  }).then(({ campaign }) => campaign, rethrowVersionErrorAsConflict)

/**
 * Asks the assistant to review the results of a campaign's ads. The review depends on `goal` and
 * `currentEvidence`. If one of them has changed, this is a new request, not a retry.
 */
export const requestCampaignResultsReview = (
  campaignId: number,
  days: number,
  goal: string | null,
  currentEvidence: Evidence | null,
) =>
  create(path`/${campaignId}/performance/review`, {
    json: { days },
    identity: [days, goal, currentEvidence?.sources],
    readConfirmation: object({
      review: readReview,
      evidence: (value) => (isObjectWithFields(value) ? readEvidence(value) : undefined),
      reused: flag,
    }),
    unconfirmedMessage: 'The completed review could not be verified. Refresh the campaign Log.',
    fallbackMessage: 'Quorvin could not finish this review.',
  })

/**
 * Results of ads that the user copies from an ad provider's report. Null stands for a missing
 * figure.
 */
export interface ReportedTotals {
  platform_id: string
  date_from: string
  date_to: string
  spend: number | null
  impressions: number | null
  clicks: number | null
  conversions: number | null
  notes: string
}

export const saveReportedTotals = (campaignId: number, totals: ReportedTotals) =>
  create(path`/${campaignId}/performance`, {
    json: {
      ...Object.fromEntries(
        Object.entries(totals).map(([name, value]) => [
          name,
          value === null || value === '' ? null : String(value),
        ]),
      ),
      source: 'manual',
      report_totals: true,
    },
    readConfirmation: object({ record: object({ id }) }),
    unconfirmedMessage: 'The saved row could not be verified. Refresh before trying again.',
    fallbackMessage: 'The reported totals could not be saved.',
  })

export const dismissAlert = (campaignId: number, alertId: number) =>
  update(path`/${campaignId}/anomalies/${alertId}/dismiss`, {
    json: {},
    treats404AsSuccess: true,
    readConfirmation: readSuccess,
    unconfirmedMessage: 'The Campaign API did not verify that the alert was dismissed.',
    fallbackMessage: 'The campaign alert could not be dismissed.',
  })

export const createTrackingLink = (campaignId: number, link: LinkDraft) =>
  create(path`/${campaignId}/utm-builders`, {
    json: link,
    readConfirmation: object({ builder: readLink }),
    unconfirmedMessage: 'The Campaign API did not return the saved UTM link.',
    fallbackMessage: 'The UTM link could not be saved. Your entries have been kept.',
  }).then(({ builder }) => builder)

export const deleteTrackingLink = (campaignId: number, linkId: number) =>
  sendDeleteRequest(path`/${campaignId}/utm-builders/${linkId}`, {
    unconfirmedMessage: 'The Campaign API did not verify that the UTM link was removed.',
    fallbackMessage: 'The UTM link could not be removed.',
  })

/**
 * Reads the response after advertising texts were generated. The entries of `assets` are only
 * counted, because they may contain just the IDs of the new texts. The caller reloads the
 * campaign's texts instead.
 */
const readGeneratedTexts = object({ success: mustBeTrue, saved: number, assets: toArrayOrEmpty })

export const generateCampaignText = (campaignId: number, { type, count, emphasis }: TextRequest) =>
  create(path`/${campaignId}/generate-text`, {
    json: { asset_type: type, count, prompt: emphasis.trim() },
    readConfirmation(answer) {
      const generated = readGeneratedTexts(answer)
      const isComplete = generated && Number.isSafeInteger(generated.saved) && generated.saved > 0
      return isComplete && generated.assets.length === generated.saved ? generated : undefined
    },
    unconfirmedMessage: 'The Campaign API did not verify the generated text assets.',
    fallbackMessage: 'Text generation failed',
  })

interface ImageRequest {
  prompt: string
  /** The shape of the image: one of the values in `IMAGE_SHAPES`. */
  size: string
  /** File ids of the selected reference photos, in order. */
  photos: readonly number[]
}

const readPicture = object({
  success: mustBeTrue,
  operation_id: text,
  asset_id: number,
  file_id: number,
  sha256: text,
  download_url: text,
  original_url: text,
  tool_result: object({ status: text, verification_level: text, operation_id: text }),
  reference_file_ids: list(number),
})

export const generateImage = (campaignId: number, { prompt, size, photos }: ImageRequest) =>
  create(path`/${campaignId}/generate-image`, {
    json: { prompt: prompt.trim(), size, save_as_asset: true, reference_file_ids: photos },
    readConfirmation: createImageResponseReader(photos),
    unconfirmedMessage: 'The image response did not include a matching verified Campaign receipt.',
    fallbackMessage: 'Image generation failed',
  })

/**
 * Creates a reader for the response with a generated image. The reader verifies that the image
 * exists and was generated from exactly these photos.
 */
export const createImageResponseReader =
  (referenceFileIds: readonly number[]) => (answer: unknown) => {
    const image = readPicture(answer)
    const result = image?.tool_result
    const address = image && (image.download_url.trim() || image.original_url.trim())
    const isVerified =
      result?.status === 'succeeded' &&
      result.verification_level === 'postcondition_verified' &&
      result.operation_id !== '' &&
      result.operation_id === image?.operation_id &&
      image.asset_id > 0 &&
      image.file_id > 0 &&
      image.sha256.length === 64
    if (!isVerified || !address) return undefined
    if (referenceFileIds.length > 0 && !sameJsonContent(image.reference_file_ids, referenceFileIds))
      throw new RequestError(
        'The image was returned, but use of the selected photos was not confirmed. Check Campaign Assets before creating another image.',
        'json',
      )
    return {
      address,
      assetId: image.asset_id,
      fileId: image.file_id,
      operationId: image.operation_id,
    }
  }
