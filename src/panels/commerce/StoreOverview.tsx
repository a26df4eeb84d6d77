/*
 * Renders the view of one selected store from a dashboard object that is passed in; it fetches
 * nothing and keeps no state of its own. StoreOverview lays out the sections and leaves the
 * repeated record lists to Records and the rollup over several stores to AllStoresSummary. Control
 * leaves through two callbacks: question and setup buttons hand a finished prompt to onAsk, and
 * the view button of a store row hands its vendor key to onSelectStore. Lists are cut to a fixed
 * number of rows while rendering, so the numbers in the statistic cards can be higher than the
 * number of rows below them.
 */
import {
  Badge,
  Button,
  HintText,
  IconButton,
  List,
  Row,
  Section,
  StatisticCard,
  StatisticCards,
} from '../../kit/ui/index.ts'
import { formatCountWithNoun, titleCaseKey } from '../../lib/text.ts'
import {
  commerceRecordLine,
  getSeverityTone,
  getStoreName,
  type CommerceDashboard,
  type StoreRecord,
} from './commerce.ts'
import {
  getAttentionItemPrompts,
  getReviewAttentionItemsPrompt,
  ROLLUP_QUESTION,
  getSuggestedQuestions,
} from './prompts.ts'

/**
 * Replaces an empty title both in the attention list and in the short attention lines of the
 * rollup, so that the two places use the same wording.
 */
const NO_TITLE = 'Commerce item needs attention'

/**
 * AllStoresSummary reuses these props without storeName, because its rows take their names from
 * the rollup data.
 */
interface StoreOverviewProps {
  dashboard: CommerceDashboard
  /**
   * The display name, such as "Shopify". The prompt functions receive it to build their texts, so
   * it can't be swapped for the vendor key.
   */
  storeName: string
  /**
   * Receives the full prompt, which can differ from the label of the button that was clicked.
   */
  onAsk: (text: string) => void
  /**
   * Receives the vendor key, such as "woocommerce", and not the name that the row displays.
   */
  onSelectStore: (vendor: string) => void
}

/** Shows the data of a connected online store, starting with what needs attention. */
export function StoreOverview({ dashboard, storeName, onAsk, onSelectStore }: StoreOverviewProps) {
  // The first card counts the whole attention list, but the section below it stops after eight
  // rows: with 12 items, the card says 12 and the list has 8 rows. The other three cards use the
  // numbers in summary, not the lengths of the record lists.
  const { summary, attention_items: attention, routine_suggestions: ideas } = dashboard
  // The sections for attention items and routine ideas disappear when their lists are empty, while
  // the three record sections stay and show a hint. An attention row uses its position as key when
  // item_key is empty, because an empty key shared by several rows would confuse React. The first
  // prompt of a row gets the stronger button tone, so the order in which getAttentionItemPrompts
  // returns them matters.
  return (
    <>
      <StatisticCards isCompact aria-label="Commerce totals">
        <StatisticCard label="Needs attention" value={attention.length} />
        <StatisticCard label="Recent orders" value={summary.recent_orders} />
        <StatisticCard label="Low stock" value={summary.low_stock} />
        <StatisticCard label="Payouts" value={summary.payouts} />
      </StatisticCards>
      {attention.length > 0 && (
        <Section title="Needs attention" collapsible="never">
          <HintText>
            Provider facts Quorvin can discuss before any write is staged.{' '}
            <Button
              size="small"
              tone="quiet"
              onClick={() => onAsk(getReviewAttentionItemsPrompt(storeName))}
            >
              Review all
            </Button>
          </HintText>
          <List>
            {attention.slice(0, 8).map((item, index) => (
              <Row
                key={item.item_key || index}
                title={
                  <>
                    {item.title || NO_TITLE}{' '}
                    <Badge pill tone={getSeverityTone(item.severity)}>
                      {(item.severity || 'info').toUpperCase()}
                    </Badge>
                  </>
                }
                note={
                  <>
                    {item.message}
                    {item.resource_id && (
                      <span className="qv-commerce-line">
                        {titleCaseKey(item.resource_type) || 'Resource'} · {item.resource_id}
                      </span>
                    )}
                  </>
                }
                below={
                  <div className="qv-commerce-questions">
                    {getAttentionItemPrompts(item, storeName).map(({ label, prompt }, position) => (
                      <Button
                        key={label}
                        size="small"
                        tone={position === 0 ? 'secondary' : 'quiet'}
                        onClick={() => onAsk(prompt)}
                      >
                        {label}
                      </Button>
                    ))}
                  </div>
                }
              />
            ))}
          </List>
        </Section>
      )}
      <Records title="Recent orders" records={dashboard.recent_orders} fallback="Order" />
      <Records title="Low stock" records={dashboard.low_stock} fallback="Inventory item" />
      <Records title="Recent payouts" records={dashboard.payouts} fallback="Payout" />
      <AllStoresSummary dashboard={dashboard} onAsk={onAsk} onSelectStore={onSelectStore} />
      {ideas.length > 0 && (
        <Section title="Suggested Commerce routines" toolGroup="sales" collapsible="phone">
          <HintText>
            Read-only monitoring ideas that Quorvin can help configure in the Routines panel. Writes
            still require explicit approval.
          </HintText>
          <List>
            {ideas.slice(0, 5).map((idea) => (
              <Row key={idea.key} title={idea.title} note={idea.description}>
                <span role="group" aria-label={idea.title}>
                  <Button size="small" onClick={() => onAsk(idea.prompt)}>
                    Set up
                  </Button>
                </span>
              </Row>
            ))}
          </List>
        </Section>
      )}
      <Section title="Ask Quorvin" toolGroup="sales" collapsible="phone">
        <div className="qv-commerce-questions">
          {getSuggestedQuestions(storeName).map((question) => (
            <Button key={question} size="small" onClick={() => onAsk(question)}>
              {question}
            </Button>
          ))}
        </div>
      </Section>
    </>
  )
}

interface RecordsProps {
  title: string
  records: readonly StoreRecord[]
  /**
   * The title of a row whose record has a value in none of the title fields that
   * commerceRecordLine looks for.
   */
  fallback: string
}

/**
 * Shows up to eight records and drops the rest without a note. This constant is defined below the
 * component that uses it, which works because StoreOverview first runs after the whole module is
 * evaluated.
 */
const Records = ({ title, records, fallback }: RecordsProps) => (
  <Section title={title} toolGroup="sales" collapsible="phone">
    {records.length === 0 ? (
      <HintText>No records to show yet.</HintText>
    ) : (
      <List>
        {records.slice(0, 8).map((record, index) => {
          // The fields differ between stores, so the row relies on commerceRecordLine to choose
          // them. A record with name "#31", financial_status "paid", total_price "0.00" and
          // currency "USD" gives the title "#31" and the detail "paid · 0.00 USD".
          const line = commerceRecordLine(record, fallback)
          // oxlint-disable-next-line react/no-array-index-key -- Some records have no id.
          return <Row key={index} title={line.title} endContent={line.detail} />
        })}
      </List>
    )}
  </Section>
)

/**
 * Renders the rollup, or nothing at all if it is turned off or has no usable store. A store row
 * shows at most two of its attention titles, and its name falls back from display_name to the
 * label for the vendor key.
 */
function AllStoresSummary({
  dashboard,
  onAsk,
  onSelectStore,
}: Omit<StoreOverviewProps, 'storeName'>) {
  // The cards show totals as they arrive. They are not added up from the filtered rows, so
  // changing the filter below leaves the cards as they are.
  const { enabled, totals, vendors } = dashboard.cross_vendor_summary
  // A store needs both flags: one that is still connected but no longer enabled gets no row.
  const stores = vendors.filter((store) => store.connected && store.enabled)
  // A single remaining store is enough to show the section.
  if (!enabled || stores.length === 0) return null
  return (
    <Section title="Across connected stores" toolGroup="sales" collapsible="phone">
      <HintText>
        Read-only rollup across connected Commerce stores. This does not include Finance ledger
        reconciliation.{' '}
        <Button size="small" tone="quiet" onClick={() => onAsk(ROLLUP_QUESTION)}>
          Ask Quorvin
        </Button>
      </HintText>
      <StatisticCards isCompact>
        <StatisticCard label="Stores" value={totals.connected_vendors} />
        <StatisticCard label="Recent orders" value={totals.recent_orders} />
        <StatisticCard label="Low stock" value={totals.low_stock} />
        <StatisticCard label="Attention" value={totals.attention_items} />
      </StatisticCards>
      <List>
        {stores.map((store) => (
          <Row
            key={store.vendor}
            title={store.display_name || getStoreName(store.vendor)}
            note={
              <>
                {formatCountWithNoun(store.recent_orders, 'order')} · {store.low_stock} low stock ·{' '}
                {formatCountWithNoun(store.payouts, 'payout')} · {store.attention_items} attention
                {store.top_attention.slice(0, 2).map(({ title }, index) => (
                  // oxlint-disable-next-line react/no-array-index-key -- The lines have no ids.
                  <span key={index} className="qv-commerce-line">
                    • {title || NO_TITLE}
                  </span>
                ))}
              </>
            }
          >
            <IconButton
              icon="view"
              label={`View ${store.display_name || getStoreName(store.vendor)}`}
              title="View"
              data-qv-row-action=""
              onClick={() => onSelectStore(store.vendor)}
            />
          </Row>
        ))}
      </List>
    </Section>
  )
}
