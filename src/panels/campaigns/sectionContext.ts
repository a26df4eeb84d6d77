import { useReloadWithRefreshGroup, type RefreshGroup } from '../../kit/data/index.ts'
import type { KeptForms } from '../../kit/context/index.ts'
import type { Campaign } from './campaigns.ts'
import type { ImageDraft } from './assets/createImageDraft.ts'

/** The open campaign, with the data and functions that all of its sections share. */
export interface SectionContext {
  campaign: Campaign
  /** Updates the campaign in the loaded list after a save. */
  changeCampaign: (update: (campaign: Campaign) => Campaign) => void
  /** Shows a success message. */
  toast: (text: string) => void
  /** Puts a question into the chat's message field and closes the panel. */
  onAsk: (question: string) => void
  /** Forms that keep their input when the user switches to another section. */
  keptForms: KeptForms
  /** Contains the data that the panel's refresh button reloads in addition to its lists. */
  refreshGroup: RefreshGroup
  /** The image that the user is creating for this campaign, with its description and progress. */
  imageDraft: ImageDraft
  /**
   * Runs a request that continues if the user leaves the panel. If the request fails, the panel
   * opens again. `savedDraft` is the input that the request saves. The user isn't asked whether to
   * discard it, unlike other unsaved input.
   */
  trackSave: <Result>(request: () => Promise<Result>, savedDraft: object) => Promise<Result>
}

/** Makes the panel's refresh button reload this data, too. */
export const useReloadOnPanelRefresh = (
  { refreshGroup }: SectionContext,
  load: { reload: () => Promise<unknown> },
) => useReloadWithRefreshGroup(refreshGroup, load)
