import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import { Badge, DetailList, LoadMoreAtListEnd, Section } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { parseJsonList, type Business } from '../records.ts'
import { BusinessContacts, ContactLinks } from './ContactLinks.tsx'
import type { PersonContacts } from './contactDetail.ts'
import { groupBusinessContacts } from './contacts.ts'
import { getDataSourceName } from './getDataSourceName.ts'
import { Rating } from './Rating.tsx'
import { WebLink } from './WebLink.tsx'

interface BusinessOverviewProps {
  business: Business
  /**
   * Whether the device is a phone. The list of people is then collapsible, unless the business is
   * saved.
   */
  isPhone: boolean
}

/** Shows the contact details, people, ratings and other facts of a business. */
export function BusinessOverview({ business, isPhone }: BusinessOverviewProps) {
  const groups = groupBusinessContacts(business)
  const { address, google_maps_url, website, business_description, notes } = business
  const profiles = PROFILES.filter(([, field]) => business[field])
  const hours = parseJsonList(business.business_hours)
  const isSaved = Boolean(business.id)
  return (
    <div className="qv-market-overview">
      {(address || google_maps_url) && (
        <p>
          {address} {google_maps_url && <WebLink to={google_maps_url}>View on Maps</WebLink>}
        </p>
      )}
      <BusinessContacts {...groups} />
      {(website || profiles.length > 0) && (
        <p className="qv-market-links">
          {website && <WebLink to={website}>Website</WebLink>}
          {profiles.map(([name, field]) => (
            <WebLink key={field} to={business[field]}>
              {name}
            </WebLink>
          ))}
        </p>
      )}
      <KeyPeople people={groups.people} isCollapsible={isPhone && !isSaved} />
      <BusinessRatings business={business} />
      {business_description && <p>{business_description}</p>}
      <DetailList
        details={[
          ['Services', business.services_offered],
          ...getCompanyDetails(business),
          ['BBB', formatBbbRating(business)],
          ['Certifications', business.certifications],
          ['Hours', hours.length > 0 ? <Hours hours={hours} /> : null],
        ]}
      />
      {notes && !business_description && (
        <p>
          <i>{notes}</i>
        </p>
      )}
    </div>
  )
}

const PROFILES = [
  ['LinkedIn', 'linkedin_company'],
  ['Facebook', 'facebook'],
  ['Instagram', 'instagram'],
  ['Yelp', 'yelp'],
  ['Twitter/X', 'twitter'],
  ['YouTube', 'youtube'],
] as const

const FACTS = [
  ['Founded', 'year_founded'],
  ['Team size', 'employee_count'],
  ['Area', 'service_area'],
  ['Pricing', 'pricing_tier'],
  ['Industry', 'industry'],
] as const

/**
 * Returns facts about a business, such as its team size. Returns none if only figures from social
 * networks are known, such as its followers, because those alone aren't worth displaying.
 */
function getCompanyDetails(business: Business) {
  const facts = FACTS.map(([name, field]) => [name, business[field]] as const)
  if (!facts.some(([, value]) => value)) return []
  return [
    ...facts,
    ['FB followers', business.facebook_followers],
    ['LinkedIn employees', business.linkedin_employees],
  ] as const
}

function formatBbbRating({ bbb_rating, bbb_accredited, bbb_complaints }: Business) {
  if (!bbb_rating && typeof bbb_accredited !== 'boolean') return null
  return [
    typeof bbb_accredited === 'boolean' && (bbb_accredited ? 'Accredited' : 'Not accredited'),
    bbb_rating && `Rating: ${bbb_rating}`,
    typeof bbb_complaints === 'number' && formatCountWithNoun(bbb_complaints, 'complaint'),
  ]
    .filter(Boolean)
    .join(' · ')
}

const Hours = ({ hours }: { hours: readonly unknown[] }) =>
  hours.map((line, index) => (
    <div key={index}>{typeof line === 'string' ? line : JSON.stringify(line)}</div>
  ))

function BusinessRatings({ business }: { business: Business }) {
  const { google_rating, google_reviews, yelp_rating, yelp_reviews, business_status } = business
  if (!google_rating && !yelp_rating) return null
  return (
    <p className="qv-market-links">
      <Rating value={google_rating} note={`(${google_reviews ?? 0} Google reviews)`} />
      <Rating value={yelp_rating} note={`(${yelp_reviews ?? 0} Yelp)`} />
      {business_status === 'OPERATIONAL' && <Badge tone="success">Open</Badge>}
    </p>
  )
}

function KeyPeople({
  people,
  isCollapsible,
}: {
  people: readonly PersonContacts[]
  isCollapsible: boolean
}) {
  const renderedPeople = useIncrementallyRenderedList(people, null)
  if (people.length === 0) return null
  return (
    <Section
      title={`People · ${people.length}`}
      isCollapsedOnPhone
      hidesTitleFromAssistant
      className="qv-phone-disclosure"
      collapsible={isCollapsible ? 'always' : 'never'}
    >
      <section className="qv-market-people">
        <h4>Key People</h4>
        <ul className="qv-market-people-list">
          {renderedPeople.items.map(({ person, details }, index) => (
            <li key={person.apollo_id ?? person.linkedin ?? `${person.name} ${index}`}>
              <b>{person.name}</b>
              {person.title && <small>{person.title}</small>}
              <ContactLinks details={details} />
              {person.apollo_email_checked_at && !details.some(({ kind }) => kind === 'email') && (
                <small>Email not available</small>
              )}
              {person.linkedin && <WebLink to={person.linkedin}>LinkedIn</WebLink>}
              {person.source && <small>{getDataSourceName(person.source)}</small>}
            </li>
          ))}
        </ul>
        <LoadMoreAtListEnd list={renderedPeople} />
      </section>
    </Section>
  )
}
