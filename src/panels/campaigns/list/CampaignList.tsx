import { Fragment } from 'react'
import { useIncrementallyRenderedList, type Loaded } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  EmptyState,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
  Row,
  Section,
} from '../../../kit/ui/index.ts'
import { formatMoney } from '../../../lib/money.ts'
import {
  getChannelLabel,
  groupCampaignsByCompany,
  LOAD_ERROR,
  filterCampaignsByStatus,
  getTotalSpend,
  getCampaignStatus,
  type Campaign,
  type Campaigns,
  type Company,
  type WeeklySummary,
  type StatusFilter,
} from '../campaigns.ts'
import { CampaignViewGuide } from '../guides/CampaignViewGuide.tsx'
import { StatusBadge } from '../StatusBadge.tsx'
import type { CampaignListSettings } from './useCampaignListSettings.ts'
import { WeeklyCampaignSummary } from './WeeklyCampaignSummary.tsx'

interface CampaignListProps {
  list: Loaded<Campaigns>
  weeklySummary: Loaded<WeeklySummary>
  companies: Loaded<Company[]>
  settings: CampaignListSettings
  onOpen: (campaign: Campaign) => void
  onCreate: () => void
  onAsk: (question: string) => void
}

export function CampaignList(props: CampaignListProps) {
  const { list, weeklySummary, companies, settings, onOpen, onCreate, onAsk } = props
  const { status, isGrouped, collapsedClients } = settings
  const visibleCampaigns = list.data && filterCampaignsByStatus(list.data.campaigns, status)
  const groups =
    isGrouped && companies.data?.length ? groupCampaignsByCompany(visibleCampaigns ?? []) : null
  // Long lists only render their first campaigns until the user scrolls down.
  const renderedList = useIncrementallyRenderedList(
    groups?.flatMap(({ campaigns }) => campaigns) ?? visibleCampaigns ?? [],
    status,
  )
  const renderedGroups = groups && getRenderedGroups(groups, new Set(renderedList.items))
  return (
    <>
      <CampaignViewGuide key={status} view={status} onAsk={onAsk} />
      <WeeklyCampaignSummary
        weeklySummary={weeklySummary}
        clientId={settings.summaryClientId}
        onClientChange={settings.setSummaryClientId}
        companies={companies}
      />
      {list.error && !visibleCampaigns?.length ? (
        <EmptyState
          icon="warning"
          title="The campaign list could not be confirmed."
          text={list.error !== LOAD_ERROR && list.error}
          action={
            <Button busy={list.refreshing} onClick={() => void list.reload()}>
              Try again
            </Button>
          }
        />
      ) : (
        <ListOrStatus
          loadState={list}
          count={visibleCampaigns?.length}
          empty={
            <NoCampaigns
              status={status}
              isFirst={list.data?.has_records === false}
              onShowAll={() => settings.setStatus('all')}
              onCreate={onCreate}
            />
          }
        >
          {renderedGroups ? (
            renderedGroups.map(({ name, campaigns, spent, renderedCampaigns }) => (
              <Section
                key={name}
                title={`${name || 'Internal / No Client'} (${campaigns.length})`}
                endContent={spent > 0 && `${formatMoney(spent)} spent`}
                initiallyOpen={!collapsedClients.has(name)}
                // A section holds this state itself. The Set restores it when the list reopens.
                onOpen={() => collapsedClients.delete(name)}
                onClose={() => collapsedClients.add(name)}
                hidesTitleFromAssistant
                className={
                  name ? 'qv-campaigns-group qv-campaigns-client-group' : 'qv-campaigns-group'
                }
              >
                <List>
                  {renderedCampaigns.map((campaign) => (
                    <CampaignRow key={campaign.id} campaign={campaign} onOpen={onOpen} />
                  ))}
                </List>
              </Section>
            ))
          ) : (
            <List>
              {renderedList.items.map((campaign) => (
                <CampaignRow key={campaign.id} campaign={campaign} onOpen={onOpen} showsCompany />
              ))}
            </List>
          )}
          <LoadMoreAtListEnd list={renderedList} />
        </ListOrStatus>
      )}
    </>
  )
}

/** Adds to each group which of its campaigns to render, and leaves out groups without any. */
const getRenderedGroups = (
  groups: ReturnType<typeof groupCampaignsByCompany>,
  campaignsToRender: ReadonlySet<Campaign>,
) =>
  groups
    .map((group) => ({
      ...group,
      renderedCampaigns: group.campaigns.filter((campaign) => campaignsToRender.has(campaign)),
    }))
    .filter(({ renderedCampaigns }) => renderedCampaigns.length > 0)

interface CampaignRowProps {
  campaign: Campaign
  onOpen: (campaign: Campaign) => void
  showsCompany?: boolean
}

function CampaignRow({ campaign, onOpen, showsCompany = false }: CampaignRowProps) {
  const { name, company_name, platforms, target_geo } = campaign
  const spent = getTotalSpend(campaign)
  return (
    <Row
      title={
        <>
          <span>{name}</span> {showsCompany && company_name && <Badge>{company_name}</Badge>}
        </>
      }
      note={
        <span className="qv-campaigns-facts">
          <StatusBadge status={getCampaignStatus(campaign)} />
          {platforms.map((channel) => (
            <Fragment key={channel.id}>
              <Badge>{getChannelLabel(channel)}</Badge>{' '}
            </Fragment>
          ))}
          {target_geo && <span>• {target_geo}</span>}
          {spent > 0 && <span>• {formatMoney(spent)} spent</span>}
        </span>
      }
      onOpen={() => onOpen(campaign)}
    />
  )
}

interface NoCampaignsProps {
  status: StatusFilter
  /**
   * Whether the account has never had a campaign. The empty list then suggests creating the first
   * one.
   */
  isFirst: boolean
  onShowAll: () => void
  onCreate: () => void
}

const NoCampaigns = ({ status, isFirst, onShowAll, onCreate }: NoCampaignsProps) => (
  <EmptyState
    icon="goal"
    title={
      status !== 'all'
        ? `No campaigns are marked ${status}.`
        : isFirst
          ? 'Your first campaign starts with a simple goal.'
          : 'No campaigns in this view.'
    }
    action={
      <div className="qv-campaigns-buttons">
        {status !== 'all' && <Button onClick={onShowAll}>View all campaigns</Button>}
        <Button tone="primary" onClick={onCreate}>
          Create a campaign
        </Button>
      </div>
    }
  />
)
