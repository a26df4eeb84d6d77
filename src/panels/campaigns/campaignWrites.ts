import { patchLatestRecord } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'
import { rethrowVersionErrorAsConflict } from '../../lib/rethrowVersionErrorAsConflict.ts'
import { object, toObjectList, toObjectOrEmpty, type Fields } from '../../lib/read.ts'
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

// If a response is lost, the next click repeats the same request instead of sending a new one.
// Requests count as the same if they have the same address and content. The option `identity`
// replaces the content in this comparison. If several requests change the same `changedItem`, only
// the last one can be repeated.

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

/**
 * Saves the changed fields of a campaign. The service only accepts whole campaigns, so the latest
 * values of the other fields are loaded first and sent along.
 */
export async function updateCampaign(
  id: number,
  changed: Partial<CampaignDraft>,
): Promise<Campaign> {
  const { campaign } = await patchLatestRecord({
    loadLatest: () => loadStoredCampaign(id),
    changes: replaceEmptyDatesWithNull(changed),
    save: (wholeCampaign) =>
      sendUpdateRequest(path`/${id}`, {
        ...CAMPAIGN_SAVE_OPTIONS,
        method: 'PUT',
        json: wholeCampaign,
        // Recognize a retry by the changed fields, because a colleague may have changed others.
        identity: changed,
      }),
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

export const archiveCampaign = (id: number) =>
  sendUpdateRequest(path`/${id}`, {
    method: 'DELETE',
    // `restoreCampaign` has the same `changedItem`. Otherwise, archiving a campaign again after a
    // restore could count as a retry of the first request.
    changedItem: ['archived', id],
    readConfirmation: object({ success: mustBeTrue, archived: mustBeTrue }),
    unconfirmedMessage: 'The Campaign API did not verify the archive.',
    fallbackMessage: 'The campaign could not be archived.',
  })

export const restoreCampaign = (id: number) =>
  sendUpdateRequest(path`/${id}/unarchive`, {
    json: {},
    changedItem: ['archived', id],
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

/** Saves the changed fields of a channel. Like a campaign, it can only be sent as a whole. */
export async function updateCampaignChannel(
  campaignId: number,
  channelId: number,
  changed: Partial<ChannelDraft>,
): Promise<Channel> {
  const { platform } = await patchLatestRecord({
    loadLatest: () => loadStoredChannel(campaignId, channelId),
    changes: replaceEmptyDatesWithNull(changed),
    save: (wholeChannel) =>
      sendUpdateRequest(path`/${campaignId}/platforms/${channelId}`, {
        ...CHANNEL_SAVE_OPTIONS,
        method: 'PUT',
        json: wholeChannel,
        identity: changed,
      }),
  })
  return platform
}

export const deleteChannel = (campaignId: number, channelId: number) =>
  sendDeleteRequest(path`/${campaignId}/platforms/${channelId}`, {
    unconfirmedMessage: 'The Campaign API did not verify that the channel was removed.',
    fallbackMessage: 'The campaign channel could not be removed.',
  })

/** Loads all fields of a campaign unchanged, because an update has to send all of them. */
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
