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
  type CampaignDraft,
  type Channel,
  type ChannelDraft,
} from './campaigns.ts'
import {
  mustBeTrue,
  sendCreateRequest,
  sendDeleteRequest,
  sendUpdateRequest,
} from './sendWriteRequest.ts'

/*
 * If a response was lost, the next click has to repeat the same request. By default, that's a
 * request with the same address and content. `identity` is compared in place of the content, and
 * `changedItem` connects requests to different addresses that change the same thing.
 */

const CAMPAIGN_SAVE_OPTIONS = {
  readConfirmation: object({ campaign: readCampaign }),
  unconfirmedMessage: 'The Campaign API did not return the saved campaign.',
  fallbackMessage: 'The campaign could not be saved. Your changes have been kept.',
}

export const createCampaign = (draft: CampaignDraft): Promise<Campaign> =>
  sendCreateRequest('', {
    ...CAMPAIGN_SAVE_OPTIONS,
    json: { ...replaceEmptyDatesWithNull(draft), overall_status: 'planning' },
  }).then(({ campaign }) => campaign)

export const updateCampaign = (id: number, changed: Partial<CampaignDraft>): Promise<Campaign> =>
  patchLatestRecord(
    () => loadStoredCampaign(id),
    replaceEmptyDatesWithNull(changed),
    (json) =>
      sendUpdateRequest(path`/${id}`, {
        ...CAMPAIGN_SAVE_OPTIONS,
        method: 'PUT',
        json,
        // Recognize a retry by the changed fields, because a colleague may have changed others.
        identity: changed,
      }),
  ).then(({ campaign }) => campaign)

/** Loads all fields of a campaign unchanged, because an update has to send all of them. */
const loadStoredCampaign = (id: number): Promise<Fields> =>
  campaignRequest(path`/${id}`, { fallbackMessage: CAMPAIGN_SAVE_OPTIONS.fallbackMessage }).then(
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
  sendCreateRequest(path`/${campaignId}/platforms`, {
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
      sendUpdateRequest(path`/${campaignId}/platforms/${channelId}`, {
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

export const archiveCampaign = (id: number) =>
  sendUpdateRequest(path`/${id}`, {
    // `restoreCampaign` has the same `changedItem`. Otherwise, archiving a campaign again after a
    // restore could count as a retry of the first request.
    changedItem: ['archived', id],
    method: 'DELETE',
    readConfirmation: object({ success: mustBeTrue, archived: mustBeTrue }),
    unconfirmedMessage: 'The Campaign API did not verify the archive.',
    fallbackMessage: 'The campaign could not be archived.',
  })

export const restoreCampaign = (id: number) =>
  sendUpdateRequest(path`/${id}/unarchive`, {
    changedItem: ['archived', id],
    json: {},
    readConfirmation: object({ success: mustBeTrue, restored: mustBeTrue }),
    unconfirmedMessage: 'The Campaign API did not verify the restore.',
    fallbackMessage: 'The campaign could not be restored.',
  })

/**
 * Saves the goal of a campaign. `previousObjective` is the goal before the user edited it. The
 * service rejects the request if a colleague has changed the goal since.
 */
export const saveCampaignGoal = (
  id: number,
  objective: string,
  previousObjective: string,
): Promise<Campaign> =>
  sendUpdateRequest(path`/${id}`, {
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
