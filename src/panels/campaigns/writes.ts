import { patchLatest } from '../../kit/data/index.ts'
import { isAccepted, RequestError, rethrowAsConflict } from '../../lib/http.ts'
import {
  fieldsOf,
  flag,
  id,
  isFields,
  list,
  listOf,
  number,
  record,
  recordsOf,
  text,
  type Fields,
  type Reader,
} from '../../lib/read.ts'
import { createOnce, type Once, type OnceOptions } from '../../lib/retryIds.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { path } from '../../lib/urls.ts'
import { readAsset, type TextOrder } from './assets/assets.ts'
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

const once = createOnce(request)

interface Write<Answer> extends OnceOptions {
  /** Reads the part of the response that proves that the request has worked. */
  receipt: Reader<Answer>
  /** Error if that part is missing. Clicking again repeats the same request. */
  unproven: string
}

const write =
  (kind: keyof Once) =>
  <Answer>(address: string, { receipt, unproven, ...options }: Write<Answer>) =>
    once[kind](address, {
      idAs: (id) => `campaign-panel-${id}`,
      accept: isAccepted,
      unreadable: unproven,
      ...options,
      read: receipt,
    })
const add = write('add')
const set = write('set')

const mustBeTrue: Reader<true | undefined> = (value) => (value === true ? true : undefined)
const done = record({ success: mustBeTrue })

const SAVED = {
  receipt: record({ campaign: readCampaign }),
  unproven: 'The Campaign API did not return the saved campaign.',
  fallback: 'The campaign could not be saved. Your changes have been kept.',
}

export const createCampaign = (draft: CampaignDraft): Promise<Campaign> =>
  add('', {
    ...SAVED,
    json: { ...filled(draft), overall_status: 'planning' },
  }).then(({ campaign }) => campaign)

export const updateCampaign = (id: number, changed: Partial<CampaignDraft>): Promise<Campaign> =>
  patchLatest(
    () => readWhole(id),
    filled(changed),
    (json) => set(path`/${id}`, { ...SAVED, method: 'PUT', json, about: changed }),
  ).then(({ campaign }) => campaign)

/** The unmodified record, because all of it is sent back. */
const readWhole = (id: number): Promise<Fields> =>
  request(path`/${id}`, { fallback: SAVED.fallback }).then(({ campaign }) => fieldsOf(campaign))

/** Empty dates are sent as null, but other empty texts stay texts. */
const filled = <Draft extends object>(draft: Draft): Fields =>
  Object.fromEntries(
    Object.entries(draft).map(([name, value]) => [
      name,
      value === '' && name.endsWith('_date') ? null : value,
    ]),
  )

const SAVED_CHANNEL = {
  receipt: record({ platform: readChannel }),
  unproven: 'The Campaign API did not return the saved channel.',
  fallback: 'The campaign channel could not be saved. Your changes have been kept.',
}

export const createChannel = (campaign: number, draft: ChannelDraft): Promise<Channel> =>
  add(path`/${campaign}/platforms`, {
    ...SAVED_CHANNEL,
    json: { ...filled(draft), isNew: true },
  }).then(({ platform }) => platform)

export const updateChannel = (
  campaign: number,
  id: number,
  changed: Partial<ChannelDraft>,
): Promise<Channel> =>
  patchLatest(
    async () => {
      const { platforms } = await readWhole(campaign)
      const channel = recordsOf(platforms).find((each) => Number(each['id']) === id)
      if (!channel) throw new RequestError('This channel no longer exists.', 'http', 404)
      return channel
    },
    filled(changed),
    (json) =>
      set(path`/${campaign}/platforms/${id}`, {
        ...SAVED_CHANNEL,
        method: 'PUT',
        json,
        about: changed,
      }),
  ).then(({ platform }) => platform)

export const deleteChannel = (campaign: number, id: number) =>
  remove(path`/${campaign}/platforms/${id}`, {
    unproven: 'The Campaign API did not verify that the channel was removed.',
    fallback: 'The campaign channel could not be removed.',
  })

/** If the record no longer exists, the response doesn't need to confirm anything. */
const remove = (address: string, words: { unproven: string; fallback: string }) =>
  set(address, { method: 'DELETE', receipt: done, ...words })

export const archiveCampaign = (id: number) =>
  set(path`/${id}`, {
    of: ['archived', id],
    method: 'DELETE',
    receipt: record({ success: mustBeTrue, archived: mustBeTrue }),
    unproven: 'The Campaign API did not verify the archive.',
    fallback: 'The campaign could not be archived.',
  })

export const restoreCampaign = (id: number) =>
  set(path`/${id}/unarchive`, {
    of: ['archived', id],
    json: {},
    receipt: record({ success: mustBeTrue, restored: mustBeTrue }),
    unproven: 'The Campaign API did not verify the restore.',
    fallback: 'The campaign could not be restored.',
  })

export const deleteAsset = (campaign: number, id: number) =>
  remove(path`/${campaign}/assets/${id}`, {
    unproven: 'The Campaign API did not verify that the asset was removed.',
    fallback: 'The campaign asset could not be removed.',
  })

export const updateAsset = (
  campaign: number,
  id: number,
  json: { variant_label: string | null } | { is_winner: 0 | 1 },
) =>
  set(path`/${campaign}/assets/${id}`, {
    method: 'PUT',
    json,
    receipt: record({
      asset: (value) => {
        const asset = readAsset(value)
        return asset?.id === id ? asset : undefined
      },
    }),
    unproven: 'The Campaign API did not return the updated asset.',
    fallback: 'The campaign asset could not be updated.',
  }).then(({ asset }) => asset)

export const addNote = (campaign: number, content: string) =>
  add(path`/${campaign}/log`, {
    json: { content, entry_type: 'manual_note' },
    receipt: record({ entry: readEntry }),
    unproven: 'The Campaign API did not return the saved note.',
    fallback: 'The campaign note could not be added. Your note has been kept.',
  }).then(({ entry }) => entry)

export function importReport(campaign: number, file: File): Promise<ImportResult> {
  const form = new FormData()
  form.set('file', file)
  return add(path`/${campaign}/performance/import`, {
    form,
    receipt: (answer) => (fieldsOf(answer)['success'] === true ? readImport(answer) : undefined),
    unproven: 'The Campaign API did not verify the import result.',
    fallback: 'The performance import failed.',
  })
}

/**
 * `expected` is the goal that the user has edited. The service rejects the request if a colleague
 * has changed it since.
 */
export const saveGoal = (id: number, objective: string, expected: string): Promise<Campaign> =>
  set(path`/${id}`, {
    method: 'PUT',
    json: { objective, expected_objective: expected },
    about: objective,
    receipt: record({
      campaign: (value) => {
        const campaign = readCampaign(value)
        return campaign?.id === id ? campaign : undefined
      },
    }),
    unproven: 'The saved campaign could not be verified. Refresh before retrying.',
    fallback: 'The goal could not be saved. Your draft is still here.',
  }).then(({ campaign }) => campaign, rethrowAsConflict)

/** The review is based on `goal` and `known`. If they change, it's a new request. */
export const reviewResults = (
  campaign: number,
  days: number,
  goal: string | null,
  known: Evidence | null,
) =>
  add(path`/${campaign}/performance/review`, {
    json: { days },
    about: [days, goal, known?.sources],
    receipt: record({
      review: readReview,
      evidence: (value) => (isFields(value) ? readEvidence(value) : undefined),
      reused: flag,
    }),
    unproven: 'The completed review could not be verified. Refresh the campaign Log.',
    fallback: 'Quorvin could not finish this review.',
  })

/** Totals reported by a provider. Null stands for a missing figure. */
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

export const saveTotals = (campaign: number, totals: ReportedTotals) =>
  add(path`/${campaign}/performance`, {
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
    receipt: record({ record: record({ id }) }),
    unproven: 'The saved row could not be verified. Refresh before trying again.',
    fallback: 'The reported totals could not be saved.',
  })

export const dismissAlert = (campaign: number, id: number) =>
  set(path`/${campaign}/anomalies/${id}/dismiss`, {
    json: {},
    goneIsDone: true,
    receipt: done,
    unproven: 'The Campaign API did not verify that the alert was dismissed.',
    fallback: 'The campaign alert could not be dismissed.',
  })

export const createLink = (campaign: number, json: LinkDraft) =>
  add(path`/${campaign}/utm-builders`, {
    json,
    receipt: record({ builder: readLink }),
    unproven: 'The Campaign API did not return the saved UTM link.',
    fallback: 'The UTM link could not be saved. Your entries have been kept.',
  }).then(({ builder }) => builder)

export const deleteLink = (campaign: number, id: number) =>
  remove(path`/${campaign}/utm-builders/${id}`, {
    unproven: 'The Campaign API did not verify that the UTM link was removed.',
    fallback: 'The UTM link could not be removed.',
  })

/** The response may only contain the ids of the new assets, so the list is reloaded. */
const readMade = record({ success: mustBeTrue, saved: number, assets: listOf })

export const generateText = (campaign: number, { type, count, emphasis }: TextOrder) =>
  add(path`/${campaign}/generate-text`, {
    json: { asset_type: type, count, prompt: emphasis.trim() },
    receipt(answer) {
      const made = readMade(answer)
      const isWhole = made && Number.isSafeInteger(made.saved) && made.saved > 0
      return isWhole && made.assets.length === made.saved ? made : undefined
    },
    unproven: 'The Campaign API did not verify the generated text assets.',
    fallback: 'Text generation failed',
  })

interface PictureOrder {
  prompt: string
  /** One of the values in `IMAGE_SHAPES`. */
  size: string
  /** File ids of the selected photos, in order. */
  photos: readonly number[]
}

const readPicture = record({
  success: mustBeTrue,
  operation_id: text,
  asset_id: number,
  file_id: number,
  sha256: text,
  download_url: text,
  original_url: text,
  tool_result: record({ status: text, verification_level: text, operation_id: text }),
  reference_file_ids: list(number),
})

export const generateImage = (campaign: number, { prompt, size, photos }: PictureOrder) =>
  add(path`/${campaign}/generate-image`, {
    json: { prompt: prompt.trim(), size, save_as_asset: true, reference_file_ids: photos },
    receipt: pictureReceipt(photos),
    unproven: 'The image response did not include a matching verified Campaign receipt.',
    fallback: 'Image generation failed',
  })

/** Verifies that the image exists, and that it was generated from exactly these photos. */
export const pictureReceipt = (photos: readonly number[]) => (answer: unknown) => {
  const made = readPicture(answer)
  const result = made?.tool_result
  const address = made && (made.download_url.trim() || made.original_url.trim())
  const isProven =
    result?.status === 'succeeded' &&
    result.verification_level === 'postcondition_verified' &&
    result.operation_id !== '' &&
    result.operation_id === made?.operation_id &&
    made.asset_id > 0 &&
    made.file_id > 0 &&
    made.sha256.length === 64
  if (!isProven || !address) return undefined
  if (photos.length > 0 && !sameJsonContent(made.reference_file_ids, photos))
    throw new RequestError(
      'The image was returned, but use of the selected photos was not confirmed. Check Campaign Assets before creating another image.',
      'json',
    )
  return { address, assetId: made.asset_id, fileId: made.file_id, operationId: made.operation_id }
}
