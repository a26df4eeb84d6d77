import { usePanelAdapter, type KeptForms } from '../../kit/context/index.ts'
import type { ComposerSettings } from './assets/CampaignAssets.tsx'
import type { Campaign, StatusFilter } from './campaigns.ts'
import type { Section } from './guides/guides.ts'
import { imageDrafts } from './imageDrafts.ts'
import { getOpenCampaignId, type View } from './views.ts'

interface CampaignsPanelState {
  view: View
  section: Section
  status: StatusFilter
  /** The opened campaign, once it has loaded. */
  campaign: Campaign | undefined
  composerSettings: ComposerSettings
  keptForms: KeptForms
  isLoading: boolean
}

/** Tells the assistant what the Campaigns panel shows, and which input isn't saved yet. */
export function useReportCampaignsToAssistant(panel: CampaignsPanelState) {
  const { view, section, status, campaign, composerSettings, keptForms, isLoading } = panel
  usePanelAdapter({
    view: `${VIEW_NAMES[view.at]}:${section}`,
    selected: { campaign_id: getOpenCampaignId(view) ?? undefined },
    filters: { status },
    loading: isLoading,
    // These are getters, because the values can change without a re-render of the panel.
    get dirty() {
      // An open form counts as unsaved input, even if the user hasn't changed anything.
      const isFormOpen = view.at === 'new' || view.at === 'edit' || view.at === 'channel'
      return isFormOpen || keptForms.has('note') || keptForms.has('emphasis')
    },
    get draft() {
      const photos = campaign ? getReferencePhotos(campaign) : []
      return {
        asset_composer: composerSettings.composer,
        reference_file_ids: photos
          .filter(({ state }) => state === 'ready')
          .map(({ id }) => id)
          .join(','),
        reference_photos_pending: photos.some(({ state }) => state !== 'ready'),
      }
    },
    guidance: GUIDANCE,
  })
}

/** Returns the photos that the user has added to the campaign's unfinished image. */
const getReferencePhotos = (campaign: Campaign) =>
  imageDrafts.getImageDraft(campaign).photoSelection.store.getState().photos

const GUIDANCE =
  'The campaign objective is the saved success goal. Performance reviews compare imported results against it; they do not change ads. Campaign statuses track the plan, not external ad delivery. Reference photos are a draft until a verified generation receipt confirms use.'

/**
 * The names by which the assistant refers to the views of the Campaigns panel. It uses the same name
 * for creating and editing a campaign, because both use the same form.
 */
const VIEW_NAMES: Record<View['at'], string> = {
  list: 'list',
  archived: 'archived',
  new: 'edit',
  detail: 'detail',
  edit: 'edit',
  channel: 'editPlatform',
}
