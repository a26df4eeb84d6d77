import { Archive, Megaphone, Pencil, Rows3 } from 'lucide-react'
import { UnsavedInputContext, useViewNavigation } from '../../kit/context/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  Button,
  EmptyState,
  ErrorNotices,
  IconButton,
  PanelFrame,
  PanelTabs,
  useToast,
} from '../../kit/ui/index.ts'
import { CampaignDetail, SECTIONS } from './CampaignDetail.tsx'
import { STATUS_FILTERS, type Campaign } from './campaigns.ts'
import { CampaignForm } from './forms/CampaignForm.tsx'
import { ChannelForm } from './forms/ChannelForm.tsx'
import { ArchivedCampaigns } from './list/ArchivedCampaigns.tsx'
import { CampaignList } from './list/CampaignList.tsx'
import {
  useCampaignListSettings,
  type CampaignListSettings,
} from './list/useCampaignListSettings.ts'
import { useCampaignData } from './useCampaignData.ts'
import { useCampaignDetailState } from './useCampaignDetailState.ts'
import { useReportCampaignsToAssistant } from './useReportCampaignsToAssistant.ts'
import { getBackLink, getOpenCampaignId, getTitle, type View } from './views.ts'
import './campaigns.css'

interface CampaignsPanelProps extends PanelProps {
  /** Puts a question into the chat's message field and closes the panel. */
  onAskQuorvin: (question: string) => void
}

/** Advertising campaigns with their plans, assets and results. */
export default function CampaignsPanel({ onAskQuorvin, ...props }: CampaignsPanelProps) {
  // `show` asks about unsaved input before it changes the view, and `leave` doesn't.
  const { view, show, leave, inputTracker } = useViewNavigation<View>({ at: 'list' })
  const toast = useToast(6000, 'Dismiss success')
  const listSettings = useCampaignListSettings()
  const campaignData = useCampaignData({
    summaryClientId: listSettings.summaryClientId,
    isArchiveOpen: view.at === 'archived',
  })
  const { list, weeklySummary, companies, archived } = campaignData

  const campaignId = getOpenCampaignId(view)
  const campaign = list.data?.campaigns.find((each) => each.id === campaignId)
  const displayedCampaign = view.at === 'detail' ? campaign : undefined
  const detailState = useCampaignDetailState(displayedCampaign, toast)
  const { section, setSection } = detailState
  useReportCampaignsToAssistant({
    view,
    section,
    status: listSettings.status,
    campaign,
    composerSettings: detailState.composerSettings,
    keptForms: detailState.keptForms,
    isLoading: list.loading,
  })

  const reloadPanel = () => {
    const lists = view.at === 'archived' ? [list, weeklySummary, archived] : [list, weeklySummary]
    return Promise.all([detailState.refreshGroup.run(), ...lists.map((load) => load.reload())])
  }
  /** Closes a form that was saved or canceled. */
  const returnToCampaign = (id: Campaign['id']) => leave({ at: 'detail', campaignId: id })

  const backLink = getBackLink(view)
  return (
    <PanelFrame
      {...props}
      icon={<Megaphone />}
      title={getTitle(view, campaign)}
      label="Campaigns"
      toolGroup="sales"
      className="qv-campaign-panel"
      scrollKey={`${view.at} ${campaignId} ${view.at === 'detail' && section}`}
      closeLabel="Close Campaigns"
      onRefresh={() => void reloadPanel()}
      refreshing={list.refreshing}
      {...(backLink && { backLabel: backLink.label, onBack: () => show(backLink.view) })}
      actions={<HeaderActions view={view} campaign={displayedCampaign} onShow={show} />}
      subheader={
        view.at === 'list' ? (
          <CampaignStatusTabs settings={listSettings} canGroup={Boolean(companies.data?.length)} />
        ) : (
          displayedCampaign && (
            <PanelTabs
              label="Campaign section"
              value={section}
              onChange={(next) => inputTracker.confirmLeave(() => setSection(next))}
              options={SECTIONS}
            />
          )
        )
      }
    >
      <UnsavedInputContext value={inputTracker}>
        {view.at === 'list' && (
          <CampaignList
            list={list}
            weeklySummary={weeklySummary}
            companies={companies}
            settings={listSettings}
            onOpen={({ id }) => show({ at: 'detail', campaignId: id }, () => setSection('brief'))}
            onCreate={() => show({ at: 'new' })}
            onAsk={onAskQuorvin}
          />
        )}
        {view.at === 'archived' && (
          <ArchivedCampaigns
            archived={archived}
            onRestored={async ({ name }) => {
              toast(`Restored ${name || 'Campaign'}.`)
              await campaignData.reloadListAndSummary()
            }}
          />
        )}
        {(view.at === 'new' || view.at === 'edit') && (
          <CampaignForm
            campaign={view.at === 'edit' ? view.campaign : null}
            companies={companies.data ?? []}
            onCampaignSaved={(saved, isNew) => {
              campaignData.addOrReplaceCampaign(saved)
              toast(`${isNew ? 'Created' : 'Updated'} ${saved.name}.`)
              void weeklySummary.reload()
            }}
            onDone={(savedId) => {
              if (view.at === 'new') setSection('brief')
              returnToCampaign(savedId)
            }}
            onCancel={() =>
              view.at === 'edit' ? returnToCampaign(view.campaign.id) : leave({ at: 'list' })
            }
          />
        )}
        {view.at === 'channel' && (
          <ChannelForm
            campaign={view.campaign}
            channel={view.channel}
            onChannelSaved={(channel, message) => {
              campaignData.addOrReplaceChannel(view.campaign.id, channel)
              toast(message)
            }}
            onDone={() => returnToCampaign(view.campaign.id)}
            onCancel={() => returnToCampaign(view.campaign.id)}
          />
        )}
        {view.at === 'detail' && <ErrorNotices loadState={list} />}
        {displayedCampaign && (
          <CampaignDetail
            key={displayedCampaign.id}
            campaign={displayedCampaign}
            campaignData={campaignData}
            detailState={detailState}
            toast={toast}
            onAsk={onAskQuorvin}
            onEditChannel={(channel) =>
              show({ at: 'channel', campaign: displayedCampaign, channel })
            }
            onArchived={() => {
              toast(`Archived ${displayedCampaign.name}.`)
              leave({ at: 'list' })
              campaignData.removeCampaign(displayedCampaign.id)
              void weeklySummary.reload()
            }}
          />
        )}
        {view.at === 'detail' && list.data && !campaign && (
          <EmptyState
            icon={<Megaphone />}
            title="This campaign is no longer in the list."
            text="Someone archived it. You can restore it from the archive."
          />
        )}
      </UnsavedInputContext>
    </PanelFrame>
  )
}

interface CampaignStatusTabsProps {
  settings: CampaignListSettings
  /** Whether the list of campaigns can be grouped by client. */
  canGroup: boolean
}

const CampaignStatusTabs = ({ settings, canGroup }: CampaignStatusTabsProps) => (
  <PanelTabs
    label="Campaign status"
    value={settings.status}
    onChange={settings.setStatus}
    options={STATUS_FILTERS}
    endContent={
      canGroup && <GroupingToggle isGrouped={settings.isGrouped} onChange={settings.setGrouped} />
    }
  />
)

interface GroupingToggleProps {
  isGrouped: boolean
  onChange: (isGrouped: boolean) => void
}

const GroupingToggle = ({ isGrouped, onChange }: GroupingToggleProps) => (
  <Button
    size="small"
    tone="quiet"
    icon={<Rows3 />}
    aria-pressed={isGrouped}
    title={isGrouped ? 'Switch to flat list' : 'Group by client'}
    onClick={() => onChange(!isGrouped)}
  >
    {isGrouped ? 'Grouped' : 'Flat'}
  </Button>
)

interface HeaderActionsProps {
  view: View
  /** The displayed campaign, if one is open and has loaded. */
  campaign: Campaign | undefined
  onShow: (view: View) => void
}

function HeaderActions({ view, campaign, onShow }: HeaderActionsProps) {
  if (view.at === 'list')
    return (
      <>
        <Button
          tone="primary"
          size="small"
          icon="add"
          className="qv-panel-add"
          aria-label="New campaign"
          title="New campaign"
          onClick={() => onShow({ at: 'new' })}
        >
          New
        </Button>
        <IconButton
          icon={<Archive />}
          label="Archived"
          data-qv-header-action=""
          onClick={() => onShow({ at: 'archived' })}
        />
      </>
    )
  if (!campaign) return null
  return (
    <IconButton
      icon={<Pencil />}
      label="Edit"
      data-qv-header-action=""
      onClick={() => onShow({ at: 'edit', campaign })}
    />
  )
}
