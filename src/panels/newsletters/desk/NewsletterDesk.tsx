/*
 * Decides what the newsletters panel shows for the current load state, connection and view. While
 * there is neither data nor an error, it shows a skeleton; data without a connection leads to a
 * prompt to connect, and connected data goes to the inner desk. That one narrows the data to the
 * selected audience and renders the component registered for the view. Errors of the whole load
 * and errors of single Mailchimp sections are reported separately, and neither hides data that is
 * present.
 */
import { UnsavedInputContext, type UnsavedInputTracker } from '../../../kit/context/index.ts'
import type { Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  ErrorNotices,
  HintText,
  Notice,
  SecondarySections,
  Skeleton,
  ToolHint,
  ToolWelcome,
} from '../../../kit/ui/index.ts'
import { TeamAccessSection, type TeamAccess } from '../../../publishing/index.ts'
import { HINT, WELCOME } from '../intro.ts'
import {
  ALL_AUDIENCES,
  filterNewsletterDataByAudience,
  hasNeverUsedNewsletters,
  type NewsletterData,
  type View,
} from '../newsletters.ts'
import { AudienceTotals } from './AudienceTotals.tsx'
import type { SharedViewProps } from './viewProps.ts'
import { NewsletterCampaigns } from './NewsletterCampaigns.tsx'
import { NewsletterDrafts } from './NewsletterDrafts.tsx'
import { NewsletterOverview } from './NewsletterOverview.tsx'
import { NewsletterTemplates } from './NewsletterTemplates.tsx'
import { Programs } from './Programs.tsx'
import { Reports } from './Reports.tsx'

/**
 * Needs an entry for each `View`, as the desk looks components up here without a fallback. Since
 * the entries are different component types, React discards a view's local state on a switch; what
 * must survive has to come in through props, as `reviewState` does.
 */
const VIEW_COMPONENTS = {
  overview: NewsletterOverview,
  campaigns: NewsletterCampaigns,
  drafts: NewsletterDrafts,
  templates: NewsletterTemplates,
  reports: Reports,
  programs: Programs,
}

interface NewsletterDeskProps extends SharedViewProps {
  /** Loads the newsletters, reports and other data for all audiences. */
  newsletterLoad: Loaded<NewsletterData>
  view: View
  /** Tracks the unsaved input in the selected view. */
  inputTracker: UnsavedInputTracker
  onAccess: (access: TeamAccess | null) => void
  /** Undefined if the user isn't allowed to connect the mailing service. */
  onConnect: (() => void) | undefined
}

/**
 * Displays the selected view of the newsletters panel. If the mailing service isn't connected, the
 * user can connect it here.
 */
export function NewsletterDesk(props: NewsletterDeskProps) {
  // What remains after taking out the desk's own props is handed to the view as a whole. A prop
  // added to `SharedViewProps` therefore reaches the views without a change here.
  const { newsletterLoad, view, inputTracker, onAccess, onConnect, ...sharedViewProps } = props
  const { audience, prefillChatInput } = sharedViewProps
  const { data: allNewsletterData, error } = newsletterLoad
  // Also false while nothing has loaded. The code below therefore checks for data as well before
  // it tells the user that Mailchimp isn't connected.
  const isConnected = allNewsletterData?.provider.connected ?? false
  // An error hides the welcome even if data is present. The welcome doesn't depend on the
  // connection: a connected account without newsletters sees it above the normal overview, only
  // without the "Connect Mailchimp" action.
  const isWelcomeVisible =
    allNewsletterData && !error && view === 'overview' && hasNeverUsedNewsletters(allNewsletterData)
  return (
    <>
      <SecondarySections>
        <TeamAccessSection type="newsletters" onAccess={onAccess} />
        {isConnected && !audience && view === 'overview' && (
          <HintText className="qv-newsletters-hint">
            Choose a specific audience to filter campaigns, drafts, programs, and reports.
          </HintText>
        )}
        <ToolHint content={HINT} />
      </SecondarySections>
      <ErrorNotices loadState={newsletterLoad} />
      {!allNewsletterData && !error && <Skeleton shape="cards" />}
      {isWelcomeVisible && (
        <ToolWelcome
          content={WELCOME}
          actions={[
            { label: 'Plan with Quorvin', onClick: () => prefillChatInput(FIRST_REQUEST) },
            ...(onConnect && !isConnected
              ? [{ label: 'Connect Mailchimp', onClick: onConnect }]
              : []),
          ]}
        />
      )}
      {/* New users see this below the welcome. */}
      {allNewsletterData && !isConnected && (
        <EmptyState
          icon="mail"
          title="Mailchimp is not connected yet"
          text="Connect Mailchimp in Integrations, then return here to see audiences, drafts, campaigns, templates, reports, and Quorvin newsletter programs."
          action={onConnect && <Button onClick={onConnect}>Open Integrations</Button>}
        />
      )}
      {allNewsletterData && isConnected && (
        <ConnectedNewsletterDesk
          allNewsletterData={allNewsletterData}
          reloadNewsletterData={newsletterLoad.reload}
          view={view}
          inputTracker={inputTracker}
          sharedViewProps={sharedViewProps}
        />
      )}
    </>
  )
}

interface ConnectedNewsletterDeskProps {
  allNewsletterData: NewsletterData
  /**
   * Reloads the data for all audiences, since filtering happens here after loading.
   */
  reloadNewsletterData: Loaded<NewsletterData>['reload']
  view: View
  inputTracker: UnsavedInputTracker
  sharedViewProps: SharedViewProps
}

/** Displays the selected view, with the data for the selected audience. */
function ConnectedNewsletterDesk(props: ConnectedNewsletterDeskProps) {
  const { allNewsletterData, reloadNewsletterData, view, inputTracker, sharedViewProps } = props
  const { audience } = sharedViewProps
  // The filter expects a string, so an audience with the ID 7 is passed as '7'. Without a selected
  // audience, the `ALL_AUDIENCES` value is passed instead.
  const audienceId = audience ? String(audience.id) : ALL_AUDIENCES
  // The capital letter matters: JSX would treat a lowercase name as an HTML element.
  const SelectedView = VIEW_COMPONENTS[view]
  return (
    <>
      {/* Templates don't belong to an audience, so don't show its totals next to them. */}
      {audience && view !== 'templates' && <AudienceTotals audience={audience} />}
      <MailchimpLoadErrors errors={allNewsletterData.provider.errors} />
      <UnsavedInputContext value={inputTracker}>
        <SelectedView
          {...sharedViewProps}
          newsletterData={filterNewsletterDataByAudience(allNewsletterData, audienceId)}
          reloadNewsletterData={reloadNewsletterData}
        />
      </UnsavedInputContext>
    </>
  )
}

/** Lists the types of data, such as reports, that couldn't be loaded from the mailing service. */
function MailchimpLoadErrors({ errors }: { errors: Readonly<Record<string, string>> }) {
  // Keys are section names and values are messages. For `{ reports: 'Busy' }`, the notice has the
  // title "Busy" and says that "reports" could not load.
  const names = Object.keys(errors)
  if (names.length === 0) return null
  return (
    <Notice tone="warning" title={Object.values(errors).join(' ')}>
      Some Mailchimp sections could not load: {names.join(', ')}.
    </Notice>
  )
}

/**
 * Can be declared below the component because it's only read when the user clicks, long after the
 * module has been evaluated.
 */
const FIRST_REQUEST =
  'Help me prepare my first newsletter. Ask about my audience, topic and goal before creating or sending anything.'
