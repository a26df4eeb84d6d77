import { patchLatestRecord } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'
import { rethrowVersionErrorAsConflict } from '../../lib/rethrowVersionErrorAsConflict.ts'
import { object, toObjectList, toObjectOrEmpty, type Fields, type Reader } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import {
  readCampaign,
  readChannel,
  campaignRequest,
  type Campaign,
  type Channel,
} from './campaigns.ts'
import type { CampaignDraft, ChannelDraft } from './forms/drafts.ts'
import {
  mustBeTrue,
  sendCreateRequest,
  sendDeleteRequest,
  sendUpdateRequest,
} from './writeRequests.ts'

const CAMPAIGN_SAVE_OPTIONS = {
  readConfirmation: object({ campaign: readCampaign }),
  unconfirmedMessage: 'The Campaign API did not return the saved campaign.',
  fallbackMessage: 'The campaign could not be saved. Your changes have been kept.',
}

export async function createCampaign(draft: CampaignDraft): Promise<Campaign> {
  const { campaign } = await sendCreateRequest('', {
    ...CAMPAIGN_SAVE_OPTIONS,
    json: { ...replaceEmptyDatesWithNull(draft), overall_status: 'planning' },
  })
  return campaign
}

export async function updateCampaign(
  id: number,
  changed: Partial<CampaignDraft>,
): Promise<Campaign> {
  const { campaign } = await saveChangedFields(path`/${id}`, changed, {
    ...CAMPAIGN_SAVE_OPTIONS,
    loadLatest: () => loadStoredCampaign(id),
  })
  return campaign
}

/**
 * Saves the goal of a campaign. `previousObjective` is the goal before the user edited it. The
 * service rejects the request if a colleague has changed the goal since.
 */
export async function saveCampaignGoal(
  id: number,
  objective: string,
  previousObjective: string,
): Promise<Campaign> {
  const { campaign } = await sendUpdateRequest(path`/${id}`, {
    method: 'PUT',
    json: { objective, expected_objective: previousObjective },
    // Saving the same goal again is a retry, even if `previousObjective` has changed.
    identity: objective,
    readConfirmation: object({
      campaign(value) {
        const savedCampaign = readCampaign(value)
        return savedCampaign?.id === id ? savedCampaign : undefined
      },
    }),
    unconfirmedMessage: 'The saved campaign could not be verified. Refresh before retrying.',
    fallbackMessage: 'The goal could not be saved. Your draft is still here.',
  }).catch(rethrowVersionErrorAsConflict)
  return campaign
}

/**
 * What `archiveCampaign` and `restoreCampaign` both change. Without this, the last request of
 * "archive, restore, archive" could count as a retry of the first one.
 */
const getArchivedState = (id: number) => ['archived', id]

export const archiveCampaign = (id: number) =>
  sendUpdateRequest(path`/${id}`, {
    method: 'DELETE',
    changedItem: getArchivedState(id),
    readConfirmation: object({ success: mustBeTrue, archived: mustBeTrue }),
    unconfirmedMessage: 'The Campaign API did not verify the archive.',
    fallbackMessage: 'The campaign could not be archived.',
  })

export const restoreCampaign = (id: number) =>
  sendUpdateRequest(path`/${id}/unarchive`, {
    json: {},
    changedItem: getArchivedState(id),
    readConfirmation: object({ success: mustBeTrue, restored: mustBeTrue }),
    unconfirmedMessage: 'The Campaign API did not verify the restore.',
    fallbackMessage: 'The campaign could not be restored.',
  })

const CHANNEL_SAVE_OPTIONS = {
  // The service calls the channels of a campaign its platforms.
  readConfirmation: object({ platform: readChannel }),
  unconfirmedMessage: 'The Campaign API did not return the saved channel.',
  fallbackMessage: 'The campaign channel could not be saved. Your changes have been kept.',
}

export async function createCampaignChannel(
  campaignId: number,
  draft: ChannelDraft,
): Promise<Channel> {
  const { platform } = await sendCreateRequest(path`/${campaignId}/platforms`, {
    ...CHANNEL_SAVE_OPTIONS,
    json: { ...replaceEmptyDatesWithNull(draft), isNew: true },
  })
  return platform
}

export async function updateCampaignChannel(
  campaignId: number,
  channelId: number,
  changed: Partial<ChannelDraft>,
): Promise<Channel> {
  const { platform } = await saveChangedFields(
    path`/${campaignId}/platforms/${channelId}`,
    changed,
    { ...CHANNEL_SAVE_OPTIONS, loadLatest: () => loadStoredChannel(campaignId, channelId) },
  )
  return platform
}

export const deleteChannel = (campaignId: number, channelId: number) =>
  sendDeleteRequest(path`/${campaignId}/platforms/${channelId}`, {
    unconfirmedMessage: 'The Campaign API did not verify that the channel was removed.',
    fallbackMessage: 'The campaign channel could not be removed.',
  })

interface SaveOptions<Answer> {
  /** Loads all fields of the record unchanged. */
  loadLatest: () => Promise<Fields>
  readConfirmation: Reader<Answer>
  unconfirmedMessage: string
  fallbackMessage: string
}

/**
 * Saves the changed fields of a campaign or channel. The service only accepts whole records, so the
 * latest values of the other fields are loaded first and sent along.
 */
const saveChangedFields = <Answer>(
  address: string,
  changed: object,
  { loadLatest, ...options }: SaveOptions<Answer>,
) =>
  patchLatestRecord({
    loadLatest,
    changes: replaceEmptyDatesWithNull(changed),
    save: (wholeRecord) =>
      sendUpdateRequest(address, {
        ...options,
        method: 'PUT',
        json: wholeRecord,
        // Saving the same changes again is a retry, even if a colleague has changed other fields.
        identity: changed,
      }),
  })

async function loadStoredCampaign(id: number): Promise<Fields> {
  const { campaign } = await campaignRequest(path`/${id}`, {
    fallbackMessage: CAMPAIGN_SAVE_OPTIONS.fallbackMessage,
  })
  return toObjectOrEmpty(campaign)
}

async function loadStoredChannel(campaignId: number, channelId: number): Promise<Fields> {
  const { platforms } = await loadStoredCampaign(campaignId)
  const channel = toObjectList(platforms).find((each) => Number(each['id']) === channelId)
  if (!channel) throw new RequestError('This channel no longer exists.', 'http', 404)
  return channel
}

/** Replaces empty dates with null. Other empty texts are sent as they are. */
const replaceEmptyDatesWithNull = <Draft extends object>(draft: Draft): Fields =>
  Object.fromEntries(
    Object.entries(draft).map(([name, value]) => [
      name,
      value === '' && name.endsWith('_date') ? null : value,
    ]),
  )
