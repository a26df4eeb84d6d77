/*
 * Builds the sample companies, services, products and questions as plain arrays, computed once
 * when the module loads. Companies come from three sources: the account's own, its customers and
 * suppliers, and a generated list. They are joined at the end, where missing locations get
 * defaults. Products mix handwritten entries with series that a helper expands from one base
 * product and a list of variants. The entries are partial, so absent fields are left to the code
 * that reads them.
 */
import { ACCOUNT, CUSTOMERS, PEOPLE, SUPPLIERS } from '../../company/company.ts'
import type { Company, CompanyFaq, CompanyProduct, CompanyService } from './companies.ts'

/**
 * The companies with business hours share this one JSON string. The function is declared at the
 * end of the module and can still be called here because function declarations are hoisted; as a
 * `const` arrow function, it would throw a ReferenceError at this point.
 */
const HOURS = createOpeningHoursJson(
  { open: '08:00', close: '17:00' },
  { open: '09:00', close: '13:00' },
)

/**
 * The names are assigned by position, so reordering `PEOPLE` changes, without any error, whose ids
 * end up in `staff_users` and `users` below.
 */
const [maya, tom, priya, dana, ines, noor] = PEOPLE

/**
 * Both companies are `owned`, but only the first is internal. The endpoints depend on that flag:
 * the internal company links to users from its `staff_users`, here four ids, and starts with
 * sample phone support, while the second links to contacts. Settings such as `ai_agent_settings`
 * are JSON strings, so they need parsing before use.
 */
const OWN: Partial<Company>[] = [
  {
    company_name: ACCOUNT.name,
    is_internal: 1,
    type: 'Small Business',
    industry: 'Construction / Trades',
    founded: 2009,
    size: 'small',
    employee_count: 9,
    annual_revenue: '$1M-$5M',
    elevator_pitch:
      'We keep Port Alder dry. Our own crew handles new roofs, repairs, and gutters, and finishes in the week we promise.',
    mission_statement: 'Build every roof as if our own family slept under it.',
    core_values: 'Tidy job sites, clear prices, and no one on a roof in high wind',
    description: 'Roofing and gutters for homes, shops, and churches around Port Alder.',
    bio: 'Maya Lindqvist started with one van in 2009.\nToday, nine people work on about 120 roofs a year.',
    tags: 'roofing, gutters, repairs, slate',
    phone: '(555) 010-0100',
    email: `office@${ACCOUNT.slug}.example`,
    website: `https://${ACCOUNT.slug}.example`,
    address1: '7 Mill Lane',
    state: 'OR',
    zip: '97103',
    business_hours: HOURS,
    timezone: 'America/Los_Angeles',
    service_area: 'Port Alder and up to 30 miles around it',
    languages_spoken: 'English, Spanish',
    certifications_licenses: 'Roofing contractor, license 2209',
    accepted_payments: 'Bank transfer, cards, checks',
    cancellation_policy: 'Free until two days before we start.',
    refund_policy: 'Full refund for unopened materials.',
    payment_terms: 'One third with the order, the rest within 14 days of our last day on site.',
    booking_requirements: 'We inspect the roof first.',
    facebook: 'https://social.example/brightwater',
    instagram: 'social.example/brightwater.roofs',
    staff_notes: 'The yard is locked after 6 PM. Ask Tom for the code.',
    admin_notes: 'Insurance renews in March.',
    default_quoting_permission: 'range_only',
    ai_agent_settings: JSON.stringify({ verbal_quoting: 'ranges_only' }),
    review_standards: JSON.stringify({ payment_terms: 'Net 30 at most. No pay-if-paid clauses.' }),
    operating_jurisdictions: JSON.stringify(['OR', 'WA']),
    staff_users: [maya.id, tom.id, priya.id, noor.id],
    relationship: 'owned',
  },
  {
    company_name: 'Brightwater Gutters',
    type: 'Small Business',
    industry: 'Construction / Trades',
    founded: 2021,
    phone: '(555) 010-0140',
    email: `gutters@${ACCOUNT.slug}.example`,
    website: `https://gutters.${ACCOUNT.slug}.example`,
    address1: '9 Mill Lane',
    description: 'Gutters, cleaned twice a year.',
    business_hours: HOURS,
    staff_users: [priya.id, ines.id],
    relationship: 'owned',
  },
]

/**
 * Keys must match the customers' company names exactly. A company without an entry gets a null
 * industry in `PARTNERS`, not an error.
 */
const INDUSTRIES: Record<string, string> = {
  'Whitfield Homes': 'Real Estate',
  'Milton Bakery': 'Restaurant / Food Service',
  'Dunmore Parish': 'Non-profit / Association',
}

/**
 * `flatMap` filters and converts in one pass: a customer without a company returns an empty array
 * and disappears, the others return an array of one. The comparisons by name create the unusual
 * cases, such as Dunmore Parish without business hours and Whitfield Homes with a user. Renaming
 * one of them in `CUSTOMERS` would silently drop its special case.
 */
const PARTNERS: Partial<Company>[] = [
  ...CUSTOMERS.flatMap(({ company, phone, email, address }): Partial<Company>[] =>
    company
      ? [
          {
            company_name: company,
            type: company === 'Dunmore Parish' ? 'Non-profit' : 'Small Business',
            industry: INDUSTRIES[company] ?? null,
            phone,
            email,
            address1: address,
            // One of the websites has no "https://", because some people enter theirs without it.
            website: company === 'Milton Bakery' ? 'miltonbakery.example' : null,
            business_hours: company === 'Dunmore Parish' ? null : HOURS,
            users: company === 'Whitfield Homes' ? [dana.id] : [],
          },
        ]
      : [],
  ),
  ...SUPPLIERS.map(({ company, phone, email, website, address, sells }): Partial<Company> => ({
    company_name: company,
    type: 'Enterprise',
    industry: 'Retail / E-Commerce',
    description: sells,
    phone,
    email,
    website,
    address1: address,
    business_hours: HOURS,
  })),
]

/**
 * Trades and towns are both picked by index modulo 4, so they move in step: each generated Dental
 * company is in Harrow Bay and each Law company in Eastfield. A fifth trade or town would break up
 * these pairs.
 */
const TRADES = [
  { name: 'Property Care', industry: 'Real Estate', type: 'Agency' },
  { name: 'Dental', industry: 'Dental', type: 'Private Practice' },
  { name: 'Motors', industry: 'Automotive', type: 'Small Business' },
  { name: 'Law', industry: 'Legal / Law', type: 'Private Practice' },
]
const TOWNS = ['Port Alder', 'Harrow Bay', 'Millbrook', 'Eastfield']
/**
 * Repeated values set the proportions: of seven consecutive companies, three are active, two are
 * prospects, one is inactive and one is archived. As 7 and 4 share no factor, each trade meets
 * each status, and the pattern repeats only after 28 companies.
 */
const STATUSES = [
  'active',
  'prospect',
  'active',
  'inactive',
  'active',
  'prospect',
  'archived',
] as const

/**
 * Names of more sample companies, so that the list of companies is long enough for trying its
 * search.
 */
const OTHERS = (
  'Abbott Barlow Caldwell Draper Ellery Farrow Garland Hadley Ingram Jessop Kendrick Lathrop ' +
  'Marlowe Newland Osgood Penrose Quimby Radley Selwyn Thorpe Upton Vickers Wadley Yardley ' +
  'Ashby Birch Colby Denholm Easton Fenwick Grover Hollis Irving Jarvis Keller Linden Mercer ' +
  'Norwood Oakes Prescott Redfern Sutton Tilbury Underhill Verney Weston Yates Alcott Bowen ' +
  'Crane Dalton Emery'
)
  .split(' ')
  .map((name, index): Partial<Company> => {
    // The remainder keeps the index within the array, which is what makes the `!` valid as long as
    // the array isn't empty. For example, Garland has index 6: 6 % 4 = 2 gives Motors and
    // Millbrook, and 6 % 7 = 6 gives archived.
    const trade = TRADES[index % TRADES.length]!
    return {
      company_name: `${name} ${trade.name}`,
      type: trade.type,
      industry: trade.industry,
      status: STATUSES[index % STATUSES.length]!,
      email: `hello@${name.toLowerCase()}.example`,
      city: TOWNS[index % TOWNS.length]!,
      business_hours: HOURS,
    }
  })

/**
 * `company` is spread last so that its own values win over the defaults. The generated companies
 * keep their towns, while those in `OWN` and `PARTNERS`, which set no city, end up in Port Alder.
 * A key present with the value `undefined` would also override a default.
 */
export const COMPANIES = [...OWN, ...PARTNERS, ...OTHERS].map((company): Partial<Company> => ({
  city: 'Port Alder',
  country: 'United States',
  ...company,
}))

/**
 * `price_type` decides which prices are set: `range` has both limits, while `fixed` and `hourly`
 * keep their single price in `price_min`. Skylights has no price at all, and Snow clearing is
 * inactive. The cleaning price of 140 also appears in the text of `SUPPORT_TOPICS`, so the two
 * must change together.
 */
export const SERVICES: Partial<CompanyService>[] = [
  {
    name: 'New roof',
    description: 'We remove the old roof, install the new one, and haul away the waste.',
    category: 'Roofs',
    price_type: 'range',
    price_min: 540,
    price_max: 720,
    unit: 'square',
  },
  {
    name: 'Roof inspection',
    description: 'With photos and a written report.',
    category: 'Care',
    price_type: 'fixed',
    price_min: 180,
    unit: 'visit',
  },
  { name: 'Repairs', category: 'Care', price_type: 'hourly', price_min: 95, unit: 'hour' },
  {
    name: 'Slate roof',
    description: 'Natural slate on battens.',
    category: 'Roofs',
    price_type: 'range',
    price_min: 1400,
    price_max: 1900,
    unit: 'square',
  },
  {
    name: 'Gutter cleaning',
    category: 'Gutters',
    price_type: 'fixed',
    price_min: 140,
    unit: 'visit',
  },
  {
    name: 'New gutters',
    category: 'Gutters',
    price_type: 'range',
    price_min: 9,
    price_max: 14,
    unit: 'foot',
  },
  { name: 'Skylights', description: 'Installed in new or existing roofs.', category: 'Roofs' },
  {
    name: 'Storm cover',
    description: 'We cover the damage with a tarp the same day, until we can repair it.',
    category: 'Care',
    price_type: 'fixed',
    price_min: 260,
    unit: 'visit',
  },
  { name: 'Snow clearing', category: 'Care', price_type: 'hourly', price_min: 85, is_active: 0 },
]

const COLORS = ['slate gray', 'charcoal', 'weathered wood', 'terracotta', 'moss', 'driftwood']
const SIZES = ['4 in', '5 in', '6 in', '8 in']

/** Creates several variants of a product. `priceStep` is the difference between their prices. */
function createProductVariants(
  product: Partial<CompanyProduct> & { name: string; sku: string; price: number },
  variants: readonly string[],
  priceStep = 0,
): Partial<CompanyProduct>[] {
  // The new name, SKU and price come after the spread, so they replace those of the base product.
  // The position, counted from 1, is appended to the SKU: Starter strip with SH-51 becomes SH-511
  // and SH-512. Its prices are 48.5 + 61 × 0 = 48.5 and 48.5 + 61 × 1 = 109.5. `toFixed(2)`
  // removes floating-point remainders, such as 0.3 * 3 giving 0.8999999999999999, and `Number`
  // turns the resulting string back into a number.
  return variants.map((variant, index) => ({
    ...product,
    name: `${product.name}, ${variant}`,
    sku: `${product.sku}${index + 1}`,
    price: Number((product.price + priceStep * index).toFixed(2)),
  }))
}

const material = { category: 'Roofs', unit: 'bundle' }
const metal = { category: 'Metal', unit: 'piece' }
const gutter = { category: 'Gutters', unit: 'foot' }
const small = { category: 'Small parts', unit: 'box', source: 'csv_import' }
/**
 * `as const` keeps `quoting_permission` as the literal type `'range_only'`; without it, TypeScript
 * would widen it to `string`. Crew hour doesn't spread this object, so it carries no such
 * permission.
 */
const labour = { category: 'Labor', unit: 'square', quoting_permission: 'range_only' } as const

/**
 * Aluminum gutter is the one product with a price range in place of a `price`. Calls without a
 * step give each variant the same price. The three pairs at the end are duplicates in different
 * ways: Ladder rental differs in case and spacing but shares its SKU, Roof paint differs only in
 * `source`, and Ridge vent has the same name but another SKU and price. Keep those differences
 * when editing, or the pairs no longer cover separate cases.
 */
export const PRODUCTS: Partial<CompanyProduct>[] = [
  ...createProductVariants(
    { ...material, name: 'Architectural shingles', sku: 'SH-21', price: 94 },
    COLORS,
  ),
  { name: 'Chimney flashing', category: 'Metal', sku: 'FL-014', price: 12.5, unit: 'piece' },
  { name: 'Drip edge', category: 'Metal', sku: 'FL-020', price: 1.9, unit: 'foot' },
  {
    name: 'Aluminum gutter, 5 in',
    category: 'Gutters',
    sku: 'GU-005',
    price_range_min: 9,
    price_range_max: 14,
    unit: 'foot',
    quoting_permission: 'range_only',
  },
  ...createProductVariants(
    { ...material, name: 'Three-tab shingles', sku: 'SH-11', price: 71 },
    COLORS,
  ),
  ...createProductVariants(
    { ...material, name: 'Designer shingles', sku: 'SH-31', price: 138 },
    COLORS,
  ),
  ...createProductVariants(
    { ...material, name: 'Hip and ridge caps', sku: 'SH-41', price: 62 },
    COLORS,
  ),
  ...createProductVariants(
    { ...material, name: 'Starter strip', sku: 'SH-51', price: 48.5 },
    ['33 ft', '105 ft'],
    61,
  ),
  ...createProductVariants(
    { category: 'Slate', unit: 'square', name: 'Natural slate', sku: 'SL-10', price: 690 },
    ['Welsh blue', 'heather', 'green', 'black'],
    35,
  ),
  ...createProductVariants(
    { category: 'Underlayment', unit: 'roll', name: 'Felt', sku: 'UN-10', price: 34 },
    ['15 lb', '30 lb'],
    14,
  ),
  ...createProductVariants(
    {
      category: 'Underlayment',
      unit: 'roll',
      name: 'Synthetic underlayment',
      sku: 'UN-20',
      price: 96,
    },
    ['4 squares', '10 squares'],
    74,
  ),
  ...createProductVariants(
    {
      category: 'Underlayment',
      unit: 'roll',
      name: 'Ice and water shield',
      sku: 'UN-30',
      price: 88,
    },
    ['1 square', '2 squares'],
    70,
  ),
  ...createProductVariants(
    { ...metal, name: 'Step flashing', sku: 'FL-10', price: 0.95 },
    SIZES,
    0.3,
  ),
  ...createProductVariants({ ...metal, name: 'Valley metal', sku: 'FL-30', price: 24 }, SIZES, 6),
  ...createProductVariants({ ...metal, name: 'Pipe boot', sku: 'FL-40', price: 11 }, SIZES, 2.5),
  ...createProductVariants(
    { ...metal, name: 'Copper flashing', sku: 'FL-50', price: 38 },
    SIZES,
    9,
  ),
  ...createProductVariants({ ...gutter, name: 'Copper gutter', sku: 'GU-10', price: 32 }, SIZES, 6),
  ...createProductVariants(
    { ...gutter, name: 'Vinyl gutter', sku: 'GU-20', price: 5.4 },
    SIZES,
    0.8,
  ),
  ...createProductVariants({ ...gutter, name: 'Downspout', sku: 'GU-30', price: 6.2 }, SIZES, 1.1),
  ...createProductVariants(
    { ...gutter, name: 'Gutter guard', sku: 'GU-40', price: 7.8 },
    SIZES,
    0.9,
  ),
  ...createProductVariants(
    { ...small, name: 'Roofing nails', sku: 'NA-10', price: 42 },
    ['1 in', '1¼ in', '1½ in', '2 in'],
    3,
  ),
  ...createProductVariants({ ...gutter, name: 'Soffit panel', sku: 'SO-10', price: 4.6 }, COLORS),
  ...createProductVariants({ ...gutter, name: 'Fascia board', sku: 'FA-10', price: 5.1 }, COLORS),
  ...createProductVariants({ ...small, name: 'Gutter screws', sku: 'NA-20', price: 19 }, COLORS),
  ...createProductVariants({ ...small, name: 'Sealant', sku: 'SE-10', price: 8.4 }, [
    'clear',
    'black',
    'gray',
  ]),
  ...createProductVariants(
    { category: 'Ventilation', unit: 'piece', name: 'Box vent', sku: 'VE-10', price: 29 },
    ['black', 'brown', 'gray'],
  ),
  ...createProductVariants(
    { category: 'Skylights', unit: 'piece', name: 'Fixed skylight', sku: 'SK-10', price: 310 },
    ['21 × 27 in', '21 × 46 in', '30 × 55 in'],
    140,
  ),
  ...createProductVariants(
    { category: 'Skylights', unit: 'piece', name: 'Opening skylight', sku: 'SK-20', price: 560 },
    ['21 × 27 in', '21 × 46 in', '30 × 55 in'],
    190,
  ),
  ...createProductVariants(
    { ...labour, name: 'Tear-off', sku: 'LA-10', price: 85 },
    ['one layer', 'two layers', 'slate'],
    45,
  ),
  ...createProductVariants(
    { ...labour, name: 'Laying shingles', sku: 'LA-20', price: 160 },
    ['up to 6/12', 'up to 9/12', 'steeper'],
    40,
  ),
  ...createProductVariants(
    { ...labour, name: 'Laying slate', sku: 'LA-30', price: 620 },
    ['up to 9/12', 'steeper'],
    120,
  ),
  ...createProductVariants(
    { category: 'Labor', unit: 'hour', name: 'Crew hour', sku: 'LA-40', price: 95 },
    ['weekday', 'Saturday', 'night'],
    35,
  ),
  ...createProductVariants(
    { category: 'Site', unit: 'day', name: 'Scaffolding', sku: 'SI-10', price: 180 },
    ['one story', 'two stories', 'three stories'],
    90,
  ),
  ...createProductVariants(
    { category: 'Site', unit: 'load', name: 'Waste container', sku: 'SI-20', price: 340 },
    ['10 yards', '20 yards'],
    130,
  ),
  {
    name: 'Snow guard',
    category: 'Metal',
    sku: 'SG-01',
    price: 9.5,
    unit: 'piece',
    status: 'seasonal',
  },
  {
    name: 'Cedar shakes',
    category: 'Roofs',
    sku: 'CE-01',
    price: 410,
    unit: 'square',
    status: 'unavailable',
  },
  {
    name: 'Asbestos-free sheet',
    category: 'Roofs',
    sku: 'OL-01',
    price: 22,
    unit: 'piece',
    status: 'discontinued',
  },
  // Duplicate products, which often occur in imported lists.
  { name: 'Ladder rental', category: 'Site', sku: 'SI-30', price: 25, unit: 'day' },
  {
    name: 'ladder  rental',
    category: 'Site',
    sku: 'SI-30',
    price: 25,
    unit: 'day',
    source: 'csv_import',
  },
  { name: 'Roof paint, white', category: 'Roofs', sku: 'PA-01', price: 64, unit: 'bucket' },
  {
    name: 'Roof paint, white',
    category: 'Roofs',
    sku: 'PA-01',
    price: 64,
    unit: 'bucket',
    source: 'csv_import',
  },
  { name: 'Ridge vent', category: 'Ventilation', sku: 'VE-21', price: 18, unit: 'piece' },
  {
    name: 'Ridge vent',
    category: 'Ventilation',
    sku: 'VE-22',
    price: 21,
    unit: 'piece',
    source: 'csv_import',
  },
]

export const FAQS: Partial<CompanyFaq>[] = [
  {
    question: 'How long is a new roof under warranty?',
    answer:
      'Ten years on our work. The shingle manufacturer covers the materials for up to thirty.',
    category: 'Warranty',
  },
  {
    question: 'Are you insured?',
    answer: 'Yes, for work up to 40 feet high. We include the certificate with every quote.',
    category: 'Insurance',
  },
  {
    question: 'Will my own insurance pay for storm damage?',
    answer: 'Often. We’ll take the photos and write the report your insurer needs.',
    category: 'Insurance',
  },
]

/** Creates business hours for weekdays and Saturdays. The company is closed on Sundays. */
function createOpeningHoursJson(
  weekday: { open: string; close: string },
  saturday: { open: string; close: string },
) {
  const days = ['mon', 'tue', 'wed', 'thu', 'fri'].map((day) => [
    day,
    { ...weekday, closed: false },
  ])
  // With the hours used above, Tuesday becomes 08:00 to 17:00 with `closed` false, and Saturday
  // 09:00 to 13:00. Sunday has times too, so a reader must check `closed` before using them.
  return JSON.stringify({
    ...Object.fromEntries(days),
    sat: { ...saturday, closed: false },
    sun: { open: '09:00', close: '17:00', closed: true },
  })
}
