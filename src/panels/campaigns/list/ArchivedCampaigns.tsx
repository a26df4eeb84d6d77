/*
 * Lists the archived campaigns and lets the user restore them one by one. The parent owns the
 * loaded list; a restored campaign is taken out of it here and then reported through `onRestored`.
 */
import { RotateCcw } from 'lucide-react'
import {
  useActionRunner,
  useIncrementallyRenderedList,
  type Loaded,
} from '../../../kit/data/index.ts'
import {
  Button,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
  ActionError,
  Row,
} from '../../../kit/ui/index.ts'
import { getCampaignStatus, type Campaign } from '../campaigns.ts'
import { StatusBadge } from '../StatusBadge.tsx'
import { restoreCampaign } from '../campaignWrites.ts'

interface ArchivedCampaignsProps {
  archived: Loaded<Campaign[]>
  /**
   * Receives the campaign as it was in the archived list, not a fresh copy from the service. The
   * restore action stays pending until the returned promise settles.
   */
  onRestored: (campaign: Campaign) => Promise<unknown>
}

export function ArchivedCampaigns({ archived, onRestored }: ArchivedCampaignsProps) {
  const action = useActionRunner()
  // Hooks must run on every render, so an empty array stands in until the data has loaded. The
  // `count` below uses the full list, not just the rendered part.
  const renderedCampaigns = useIncrementallyRenderedList(archived.data ?? [], 'archived')
  const restoreArchivedCampaign = (campaign: Campaign) =>
    void action.run(`restore ${campaign.id}`, campaign.name, async () => {
      // Comes first, so a failed request leaves the campaign in the list, with the error below its
      // row.
      await restoreCampaign(campaign.id)
      // Removes the row before `onRestored` is awaited, so it doesn't linger while the parent does
      // its work.
      archived.setData((all) => all.filter(({ id }) => id !== campaign.id))
      await onRestored(campaign)
    })
  return (
    <ListOrStatus
      loadState={archived}
      count={archived.data?.length}
      empty={{ icon: 'folder', title: 'No archived campaigns.' }}
    >
      <List>
        {renderedCampaigns.items.map((campaign) => {
          // Uses the same key as the action, for example "restore 12", so the error appears only
          // below the campaign concerned.
          const error = action.getError(`restore ${campaign.id}`)
          return (
            <Row
              key={campaign.id}
              title={campaign.name}
              note={
                <span className="qv-campaigns-facts">
                  <StatusBadge status={getCampaignStatus(campaign)} />
                  <span>• Archived</span>
                </span>
              }
              endContent={
                <Button
                  size="small"
                  icon={<RotateCcw />}
                  busy={action.isBusy(`restore ${campaign.id}`)}
                  hidesRow
                  onClick={() => restoreArchivedCampaign(campaign)}
                >
                  Restore
                </Button>
              }
              below={error && <ActionError onDismiss={action.clearError}>{error}</ActionError>}
            />
          )
        })}
      </List>
      <LoadMoreAtListEnd list={renderedCampaigns} />
    </ListOrStatus>
  )
}
