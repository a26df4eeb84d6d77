/*
 * Switches between a form that starts a comparison of residential areas and the comparison that is
 * currently open, depending on whether the market state holds a comparison id. The field values
 * live in the market state too, not in the component. Submitting checks them, waits for the
 * company id, sends the request and hands the new id back to the market. Once that id is in the
 * state, the form gives way to the opened comparison.
 */
import { bindFields, useActionRunner } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  HelpTrigger,
  Section,
  SelectField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { BusinessSearchTypeSelect } from '../search/BusinessSearch.tsx'
import { useMarketState, useMarket } from '../useMarket.ts'
import { OpenedAreaComparison } from './OpenedAreaComparison.tsx'
import { canStartAreaComparison, requestAreaComparison } from './areas.ts'

/** Shows the form for comparing residential areas, or the opened comparison. */
export function AreaSearchOrComparison({ onAsk }: { onAsk: (text: string) => void }) {
  // Null means that no comparison is open. An id is compared with null rather than tested for
  // truthiness.
  const id = useMarketState(({ areaComparisonId }) => areaComparisonId)
  // The key makes React build a fresh component when another comparison is opened, so the
  // saved-areas filter and the polling notice of the previous one don't carry over.
  return id === null ? (
    <AreaComparisonForm />
  ) : (
    <OpenedAreaComparison key={id} id={id} onAsk={onAsk} />
  )
}

/**
 * The values stay numbers because the form's radius is a number: 25 becomes the option 25 with the
 * label "25 miles per location".
 */
const RADII = [10, 15, 25, 50].map((miles) => ({
  value: miles,
  label: `${miles} miles per location`,
}))

/**
 * `as const` keeps the values as literal types, so they can match the two focus values that the
 * form accepts instead of widening to string.
 */
const FOCUSES = [
  { value: 'older_homes', label: 'Older housing · home services' },
  { value: 'households', label: 'Household count · general outreach' },
] as const

function AreaComparisonForm() {
  const market = useMarket()
  const action = useActionRunner()
  const form = useMarketState(({ comparisonForm }) => comparisonForm)
  const startAreaComparison = () =>
    action.run('start', async () => {
      // The submit button only checks that both fields aren't blank. This also stops a target such
      // as ";", which isn't blank but contains no place, and a target with six places.
      if (!canStartAreaComparison(form))
        throw new Error(
          'Enter your service and one to five cities or ZIPs, separated by semicolons.',
        )
      // `openNewAreaComparison` only opens the comparison if this form is still open.
      const stateWhenSubmitted = market.store.getState()
      // The company id is awaited before the request is sent. `form` is the one from the render in
      // which the user submitted, so edits made during the wait don't change the request.
      const { id } = await requestAreaComparison(form, await market.waitForCompanyId())
      market.openNewAreaComparison(id, stateWhenSubmitted)
    })
  const field = bindFields(form, market.changeComparisonForm)
  return (
    <>
      <div className="qv-market-search">
        <BusinessSearchTypeSelect />
        <form
          className="qv-market-directory"
          onSubmit={(event) => {
            // Without this, the browser would submit the form itself and reload the page.
            event.preventDefault()
            void startAreaComparison()
          }}
        >
          <TextField
            label="Your service"
            placeholder="e.g. Roofing, painting, plumbing"
            maxLength={120}
            {...field('service')}
          />
          <TextField
            label="Target location"
            placeholder="City and state, or ZIP"
            maxLength={600}
            help="For a larger region, separate up to five cities or ZIPs with semicolons."
            {...field('target')}
          />
          <div className="qv-field-wide">
            <Section title="Search options" className="qv-section-quiet">
              <div className="qv-market-directory">
                <SelectField label="Search radius" {...field('radius')} options={RADII} />
                <SelectField label="Compare areas by" {...field('focus')} options={FOCUSES} />
              </div>
              <small>
                Up to 20 nearby ZIP areas per comparison. Use cities in Michigan, Washington,
                Oregon, or elsewhere in the U.S. A regional or state name alone is not a full-region
                search.
              </small>
            </Section>
          </div>
          <Toolbar className="qv-field-wide">
            <Button
              type="submit"
              tone="primary"
              icon="search"
              busy={action.busy}
              disabled={!form.service.trim() || !form.target.trim()}
            >
              {action.busy ? 'Starting…' : 'Find residential areas'}
            </Button>
            <HelpTrigger title="How area research works">
              <p>
                <b>Find where your next campaign could fit</b>
              </p>
              <p>
                Compare local housing, choose areas to explore, then plan a small outreach test.
              </p>
              <ol>
                <li>Choose your area</li>
                <li>Compare the facts</li>
                <li>Plan your outreach</li>
              </ol>
              <p>Area research—not homeowner contacts, permits, or people requesting quotes.</p>
            </HelpTrigger>
          </Toolbar>
        </form>
      </div>
      <ErrorNotices actionRunner={action} />
    </>
  )
}
