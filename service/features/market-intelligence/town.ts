/*
 * Builds a fictional town: a directory of businesses, the details that research adds to them, and
 * people with their lookup states. The values are calculated from a business’s position in the
 * directory or the length of its name, without random numbers, so they come out the same on each
 * start. The lookup dates are the exception: they’re relative to the time at which the module
 * loads. KINDS is the source of BUSINESSES, and research returns new objects instead of changing
 * the directory.
 */
import { dateTimeFromNow } from '../../company/dates.ts'
import type { Business, Person } from './records.ts'

/**
 * Declares the fields that directory entries are sure to have. Functions that accept a plain
 * Business can’t rely on them, which is why they read the name with a fallback.
 */
export interface TownBusiness extends Business {
  /**
   * Derived from the name alone, so two names that differ only in spaces, digits or punctuation
   * would get the same id.
   */
  google_place_id: string
  name: string
  kind: string
  lat: number
  lng: number
}

/**
 * Center of the spiral on which the businesses are placed. The business at index 0 sits exactly on
 * it, and the distance grows with the index.
 */
export const TOWN = { city: 'Port Alder', state: 'OR', zip: '97138', lat: 45.993, lng: -123.922 }

/** Kinds of businesses in the sample town, and the words with which a search finds them. */
export const KINDS: Record<string, { label: string; words: string; names: string[] }> = {
  property_management: {
    label: 'Property managers',
    words: 'property managers management companies landlords rentals apartments',
    names: [
      'Quayside Rentals',
      'Harbor Apartment Management',
      'Alder & Finch Property',
      'Tideway Homes',
      'Lighthouse Row Management',
      'Kestrel Property Care',
      'Old Cannery Lofts',
      'Northbay Residential',
      'Foundry Court Rentals',
      'Juniper Hill Property',
      'Saltmarsh Estates',
      'Corner House Rentals',
    ],
  },
  roofing: {
    label: 'Roofers',
    words: 'roofers roofing roofs gutters',
    names: [
      'Ridgeline Roofing',
      'Dry Harbor Roofs',
      'Slate & Sons',
      'Pellworth Roofing',
      'Fairweather Gutters',
      'Cedar Cap Roofing',
      'Stormgate Exteriors',
      'Two Ladders Roofing',
      'Brackwater Roof Care',
    ],
  },
  restaurant: {
    label: 'Restaurants',
    words: 'restaurants cafes food bakery',
    names: [
      'The Net Loft',
      'Milton Bakery',
      'Anchor & Thyme',
      'Noodle Pier',
      'Blue Door Cafe',
      'Driftwood Grill',
      'Sunday Oyster',
      'Gull Street Pizza',
      'The Copper Kettle',
      'Mirela’s Table',
    ],
  },
  shop: {
    label: 'Shops',
    words: 'shops stores retail',
    names: [
      'Harbor Street Books',
      'Wick & Wool',
      'Alder Hardware',
      'The Rope Shop',
      'Bicycle Yard',
      'Second Tide Clothing',
      'Port Alder Pharmacy',
      'Green Crate Grocers',
      'Lamp & Ladder',
      'Toy Harbor',
    ],
  },
  medical: {
    label: 'Medical practices',
    words: 'medical practices doctors clinics concierge physicians',
    names: [
      'Alder Family Medicine',
      'Harbor Street Clinic',
      'Northbay Eye Care',
      'Bayview Pediatrics',
      'Stillwater Physio',
    ],
  },
  dental: {
    label: 'Dental practices',
    words: 'dental practices dentists',
    names: [
      'Bright Cove Dental',
      'Quay Dental Care',
      'Finch Street Dentists',
      'Alder Orthodontics',
    ],
  },
  real_estate: {
    label: 'Real estate agencies',
    words: 'real estate agencies agents realtors',
    names: [
      'Harborlight Realty',
      'Key & Cove',
      'North Quay Homes',
      'Dunmore Realty',
      'Tidal Realty',
      'Seven Gables Realty',
    ],
  },
  contractor: {
    label: 'General contractors',
    words: 'general contractors builders remodeling construction',
    names: [
      'Calder Construction',
      'Plumb Line Builders',
      'Oak Lane Remodeling',
      'Harrow Bay Builders',
      'Truss & Beam',
      'Foundry Road Construction',
      'Kitchen Tide Remodeling',
      'Lindqvist Carpentry',
    ],
  },
  inspector: {
    label: 'Home inspectors',
    words: 'home inspectors inspections',
    names: [
      'Clear Eaves Inspections',
      'Harbor Home Check',
      'Second Look Inspections',
      'Attic to Cellar',
    ],
  },
  employer: {
    label: 'Local employers',
    words: 'local employers offices companies cleaning',
    names: [
      'Port Alder Cannery',
      'Brackwater Haulage',
      'Alder Savings Bank',
      'Northbay Marine',
      'Lantern Software',
      'Clean Quay Services',
      'Alder Print Works',
    ],
  },
  community: {
    label: 'Community organizations',
    words: 'community organizations churches schools clubs',
    names: [
      'Dunmore Parish',
      'Port Alder Sailing Club',
      'Harbor Street School',
      'Alder Community Hall',
      'Library of Port Alder',
    ],
  },
}

/**
 * The position matters, because a business gets the street at its index modulo the length of this
 * list. Adding or reordering streets moves existing businesses.
 */
const STREETS = ['Harbor Street', 'Quay Road', 'Foundry Road', 'Oak Lane', 'Dunmore Hill']

/**
 * One match is enough, in upper or lower case and anywhere in the text: a street name passes
 * without the city, and so does the ZIP code alone. An empty address gives false.
 */
export const isInSampleTown = (address: string) =>
  [TOWN.city, TOWN.zip, ...STREETS].some((name) =>
    address.toLowerCase().includes(name.toLowerCase()),
  )

/**
 * Removes everything except the letters a to z, so “Alder & Finch Property” becomes
 * “alderfinchproperty”. Digits and accented letters are lost too. Ids, websites, email domains and
 * map links all use this form, so a change here alters them together.
 */
const toSlug = (name: string) => name.toLowerCase().replaceAll(/[^a-z]+/g, '')

/** About eighty sample businesses around Harbor Street, in the format of search results. */
export const BUSINESSES: readonly TownBusiness[] = Object.entries(KINDS)
  .flatMap(([kind, { names }]) => names.map((name) => ({ kind, name })))
  .map(({ kind, name }, index) => {
    // Leaves out the website at indexes 5, 12, 19 and so on, so that the sample also contains
    // businesses without one.
    const hasWebsite = index % 7 !== 5
    // The index runs through all kinds in the order of KINDS, so inserting a name shifts the
    // details of each business after it. Ridgeline Roofing has index 12: house number 3 + 84 = 87,
    // street 12 % 5 = 2, rating 3.6 + (156 % 14) / 10 = 3.8, and 444 % 240 = 204 reviews. Ratings
    // stay between 3.6 and 4.9. The different divisors keep the gaps in phone, website and rating
    // from falling on the same businesses each time.
    return {
      google_place_id: `place-${toSlug(name)}`,
      name,
      kind,
      address: `${3 + ((index * 7) % 120)} ${STREETS[index % STREETS.length]}`,
      city: TOWN.city,
      state: TOWN.state,
      zip: TOWN.zip,
      // Spread the businesses in a spiral around the harbor.
      lat: TOWN.lat + Math.sin(index * 2.4) * index * 0.0006,
      lng: TOWN.lng + Math.cos(index * 2.4) * index * 0.0008,
      phone: index % 6 === 4 ? null : `(555) 010-${String(3000 + index * 11).slice(0, 4)}`,
      phone_source: 'google_places',
      website: hasWebsite ? `https://${toSlug(name)}.example` : null,
      google_maps_url: `https://maps.example/place/${toSlug(name)}`,
      google_rating: index % 9 === 8 ? null : Number((3.6 + ((index * 13) % 14) / 10).toFixed(1)),
      google_reviews: (index * 37) % 240,
      business_status: 'OPERATIONAL',
      source: ['google_places', 'google_places', 'both', 'web'][index % 4]!,
      enrichment_stage: 'places',
    }
  })

/** Adds data from research to a business, but only to fields that are empty. */
export const fillMissingFields = <Known extends Business>(
  business: Known,
  found: Business,
): Known => ({
  ...business,
  ...Object.fromEntries(
    Object.entries(found).filter(([name]) => (business[name as keyof Business] ?? '') === ''),
  ),
})

/**
 * Gives 3 to 42 employees, depending only on the length of the name: 17 letters and spaces give
 * 20. Research and the company directory both call it, so their numbers agree for the same
 * business.
 */
const generateSampleEmployeeCount = ({ name }: Business) => 3 + ((name?.length ?? 0) % 40)

/** Returns the business with all details that research adds to it. */
export function addSampleResearchDetails(business: Business): Business {
  const name = business.name ?? ''
  const domain = `${toSlug(name)}.example`
  // The length of the name varies the generated details. A length of 17 gives a confidence of 0.55
  // + 8 / 20 = 0.95, which is also the maximum, an age of 21 years and 2005 as the founding year.
  // Age and founding year add up to 2026 for any name, so keep 4 and 2022 in step.
  const seed = name.length
  // These are only proposals, since fields that already have a value win when they’re merged
  // below. The email and its source are added as a pair: otherwise, an email that the business
  // already had could be given the source “website”.
  const found: Business = {
    confidence_score: 0.55 + (seed % 9) / 20,
    ...(!business.email && { email: `hello@${domain}`, email_source: 'website' }),
    all_phones: JSON.stringify(
      business.phone ? [{ number: business.phone, source: 'google_places' }] : [],
    ),
    all_emails: JSON.stringify([{ address: `hello@${domain}`, source: 'contact_page' }]),
    business_description: `${name} has been in ${business.city ?? TOWN.city} for ${4 + (seed % 30)} years.`,
    year_founded: 2022 - (seed % 30),
    employee_count: generateSampleEmployeeCount(business),
    service_area: `${business.city ?? TOWN.city} and around`,
    linkedin_company: `social.example/company/${toSlug(name)}`,
    business_hours: JSON.stringify(['Monday to Friday: 9 AM – 5 PM', 'Saturday: 10 AM – 1 PM']),
    team_members: createSampleTeam(name),
  }
  // The stage is set after the merge because the business usually has one already, and filling
  // only empty fields would keep it. Null, undefined and an empty string count as empty there, but
  // 0 and false are kept.
  return { ...fillMissingFields(business, found), enrichment_stage: 'complete' }
}

/** Returns the details that the external company directory has about a business. */
export function getCompanyDetails(business: Business) {
  // Finds the kind by the exact name. The empty object lets the destructuring succeed for a
  // business outside the directory, whose industry then becomes null.
  const { kind } = BUSINESSES.find(({ name }) => name === business.name) ?? {}
  // A count that is missing, 0 or not a number is falsy after Number() and is replaced by the
  // generated one.
  return {
    industry: KINDS[kind ?? '']?.label ?? null,
    linkedin_employees: Number(business.employee_count) || generateSampleEmployeeCount(business),
    pricing_tier: '$$',
  }
}

/**
 * createSamplePerson assumes ten entries in this list and in LAST. With fewer, some names would
 * contain “undefined”; with more, the extra ones wouldn’t be used.
 */
const FIRST = ['Ana', 'Theo', 'Ruth', 'Samir', 'Greta', 'Milo', 'Ivy', 'Jonas', 'Leila', 'Owen']
const LAST = ['Ruiz', 'Marsh', 'Okoro', 'Blum', 'Hartley', 'Sato', 'Novak', 'Birch', 'Kaur', 'Dale']

/**
 * Expects a whole number from 0 up. Index 17 takes FIRST[7], LAST[(51 + 1) % 10 = 2] and the title
 * at 17 % 4 = 1. Multiplying by 3 gives ten different last names within ten indexes, and the added
 * tens digit shifts them for the next ten, so a full name first repeats after 100.
 */
export const createSamplePerson = (index: number): Person => ({
  name: `${FIRST[index % 10]} ${LAST[(index * 3 + Math.floor(index / 10)) % 10]}`,
  title: ['Owner', 'Office Manager', 'Facilities', 'Operations'][index % 4]!,
  source: 'team_page',
})

/**
 * A name whose length is divisible by 3 has no team, which provides companies without known
 * people; an empty name is one of these. Other lengths give two people, whose indexes are 4 apart
 * so that their first names differ.
 */
const createSampleTeam = (businessName: string): Person[] =>
  businessName.length % 3 === 0
    ? []
    : [createSamplePerson(businessName.length), createSamplePerson(businessName.length + 4)]

/**
 * Sample people of one company. They show all states of looking up a person's contact details, such
 * as found or uncertain.
 */
export const LOOKUPS: Person[] = [
  {
    name: 'Hugo Lang',
    title: 'Managing Partner',
    email: 'hugo@quayside.example',
    phone: '(555) 010-0362',
    apollo_id: 'apollo-hugo',
    source: 'apollo',
    apollo_email_checked_at: dateTimeFromNow(-6),
    apollo_phone_checked_at: dateTimeFromNow(-6),
    apollo_phone_status: 'found',
    match_confidence: 0.96,
    source_urls: ['https://quaysiderentals.example/team'],
  },
  {
    name: 'Dr. Petra Voss',
    title: 'Head of Maintenance',
    apollo_id: 'apollo-petra',
    source: 'apollo',
    apollo_review: {
      status: 'needs_review',
      checked_at: dateTimeFromNow(-2, '11:20'),
      candidate: {
        name: 'Petra Voss-Klein',
        title: 'Maintenance Lead',
        organization: { name: 'Quayside Rentals' },
        city: 'Port Alder',
        state: 'OR',
        email: 'petra@quayside.example',
        phone_numbers: [{ number: '(555) 010-0377' }],
        linkedin_url: 'https://social.example/in/petravoss',
        apollo_id: 'apollo-petra',
      },
    },
  },
  {
    name: 'Ilse Marsh',
    title: 'Leasing',
    source: 'team_page',
    source_url: 'https://quaysiderentals.example/team',
    apollo_review: {
      status: 'low_confidence',
      phone_pending: true,
      candidate: {
        name: 'I. Marsh',
        organization: { name: 'Marsh Homes' },
        apollo_id: 'apollo-marsh',
      },
    },
  },
  {
    name: 'Owen Dale',
    title: 'Caretaker',
    source: 'team_page',
    apollo_review: {
      status: 'no_match',
      checked_at: dateTimeFromNow(-2, '11:25'),
      error:
        'No provider knows this person. Existing details are preserved. No replacement lookup was submitted.',
    },
  },
  {
    name: 'Greta Sato',
    title: 'Accounts',
    source: 'apollo',
    apollo_id: 'apollo-greta',
    apollo_async_pending: true,
  },
  {
    name: 'Samir Blum',
    title: 'Facilities',
    source: 'team_page',
    apollo_email_checked_at: dateTimeFromNow(-4),
    apollo_phone_checked_at: dateTimeFromNow(-4),
    apollo_phone_status: 'not_available',
  },
  { name: 'Leila Kaur', title: 'Office Manager', source: 'team_page' },
  { name: 'Theo Birch', title: 'Tenant Support', source: 'team_page' },
]

/**
 * Markdown in a template literal. The lines start at the left margin because any indentation would
 * become part of the text, and the blank lines separate its blocks.
 */
export const DIVE_TEXT = `## What stands out

Ten houses around the harbor, most with **flat roofs from the 1980s**. Three companies bid on repairs each spring.

- No roofer is named on the website.
- Tenants mention leaks in two reviews.

Their [list of houses](https://quaysiderentals.example/houses) shows which roofs are due.`

/**
 * “Nine roofers” repeats the number of names under KINDS.roofing, so change both together.
 */
export const SUMMARY = `Nine roofers work around Port Alder. Four respond the same day, and two offer a warranty of more than ten years.

What sets you apart: you have your own crew, and you finish in the week you promise. No one else offers this.`
