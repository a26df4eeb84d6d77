/*
 * Shows the market reports of the current company, with renaming, viewing and a PDF download. The
 * loaded data feeds a list that renders in steps, and a rename patches that data in place. Viewing
 * is handed to the market object, which opens the report by its id. Details without a value are
 * left out of a row, but a walkability score of 0 is still displayed, since only null hides it.
 */
import { formatDate } from '../../../lib/time.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { useActionRunner, useIncrementallyRenderedList, useLoad } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  InlineEditableText,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
  Row,
  ServiceDownload,
  ToolWelcome,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { SAVED_REPORTS_WELCOME } from '../intro.ts'
import { useMarketState, useMarket } from '../useMarket.ts'
import { loadSavedMarketReports, renameMarketReport } from './saved.ts'

/** Lists the saved market reports. */
export function SavedMarketReports() {
  const market = useMarket()
  // Used in the load key, in the request and for the incremental list, so all three refer to the
  // same company.
  const companyId = useMarketState((state) => state.companyId)
  const load = useLoad(['market reports', companyId], () => loadSavedMarketReports(companyId), {
    // No resource covers these reports, so they only reload when the user returns to the page.
    reloadOnPageReturn: true,
  })
  const action = useActionRunner()
  // Gets an empty list before anything has loaded, whereas `count` below reads the data directly
  // and so stays undefined until then.
  const renderedReports = useIncrementallyRenderedList(load.data ?? [], companyId)
  // Saves on the server first, so a failed rename never appears in the loaded data. The returned
  // promise goes to the title field through `onSave`, which therefore receives the failure, as
  // this doesn't use the action runner.
  const renameReport = async (reportId: number, title: string) => {
    await renameMarketReport(reportId, title)
    // Copies only the renamed report. With reports 3 and 8, renaming 8 creates a new object for 8
    // and keeps the one for 3.
    load.setData((reports) =>
      reports.map((report) => (report.id === reportId ? { ...report, title } : report)),
    )
  }
  return (
    <ListOrStatus
      loadState={load}
      actionRunner={action}
      count={load.data?.length}
      empty={
        <ToolWelcome
          content={SAVED_REPORTS_WELCOME}
          actions={[
            {
              label: 'Create a market report',
              // Leads from the empty list to the tab where a first report can be requested.
              onClick: () => market.switchTab('market-report'),
            },
          ]}
        />
      }
    >
      <List aria-label="Market reports">
        {renderedReports.items.map(
          ({ id, title, business_type, zip, walkability_score, created_at }) => (
            <Row
              key={id}
              title={
                <InlineEditableText
                  label="Report title"
                  value={title}
                  whenEmpty="stay"
                  assistantFieldName="renameValue"
                  onSave={(newTitle) => renameReport(id, newTitle)}
                />
              }
              note={
                <span className="qv-market-saved-note">
                  {business_type && <Badge>{business_type}</Badge>}
                  {zip && `ZIP ${zip}`}
                  {walkability_score !== null && (
                    <span title="Walkability">
                      <UiIcon name="walk" /> {walkability_score}/100
                    </span>
                  )}
                  {formatDate(created_at)}
                </span>
              }
            >
              <span className="qv-market-row-buttons">
                <Button
                  size="small"
                  icon="view"
                  data-qv-row-action=""
                  busy={action.isBusy(`view ${id}`)}
                  onClick={() => void action.run(`view ${id}`, () => market.openReport(id))}
                >
                  View
                </Button>
                <ServiceDownload
                  tone="quiet"
                  size="small"
                  href={path`/api/mi/location-reports/${id}/pdf`}
                >
                  PDF
                </ServiceDownload>
              </span>
            </Row>
          ),
        )}
      </List>
      <LoadMoreAtListEnd list={renderedReports} />
    </ListOrStatus>
  )
}
