import { ACCOUNT, CUSTOMERS, SUPPLIERS } from '../company.ts'
import { isChosen } from '../search.ts'
import { refuse, type World } from '../world.ts'

export interface Company {
  id: number
  company_name: string
  status: 'active' | 'prospect' | 'inactive' | 'archived'
  /** 1 for the account's own business. */
  is_internal: 0 | 1
  type: string | null
  industry: string | null
  phone: string | null
  email: string | null
  website: string | null
  address1: string | null
  city: string | null
}

export interface CompanyService {
  id: number
  company_id: number
  name: string
  description: string
  category: string
  price_type: 'reference' | 'fixed' | 'range' | 'hourly'
  price_min: number | null
  price_max: number | null
  unit: string
  is_active: 0 | 1
}

export interface CompanyProduct {
  id: number
  company_id: number
  name: string
  description: string
  category: string
  sku: string
  price: number | null
  price_range_min: number | null
  price_range_max: number | null
  unit: string
  /** Whether the assistant may only confirm the product, give a range, or quote its price. */
  quoting_permission: 'reference_only' | 'range_only' | 'quote_directly'
  status: 'active' | 'unavailable' | 'seasonal' | 'discontinued'
  source: string
}

/** The company itself with what it offers, and the companies that it works with. */
export default function companies(world: World) {
  const table = world.table<Company>({ item: 'company', blank: BLANK_COMPANY, sample: COMPANIES })
  const own = () => table.all().find(({ is_internal }) => is_internal)
  const company_id = own()?.id ?? 0
  const services = world.table<CompanyService>({
    item: 'service',
    blank: { ...BLANK_SERVICE, company_id },
    sample: SERVICES,
  })
  const products = world.table<CompanyProduct>({
    item: 'product',
    blank: { ...BLANK_PRODUCT, company_id },
    sample: PRODUCTS,
  })

  world.on('GET /api/my-company', () => {
    const company = own()
    if (!company) throw refuse(404, { error: 'no_internal_company' })
    return { company_id: company.id }
  })
  world.on('GET /api/companies', ({ query }) => ({
    companies: table
      .all()
      .filter(({ status }) => isChosen(query, 'status', status))
      .map(({ id, company_name, industry }) => ({
        id,
        name: company_name,
        company_name,
        industry,
      })),
  }))
  return { companies: table, services, products }
}

const BLANK_COMPANY: Partial<Company> = {
  status: 'active',
  is_internal: 0,
  type: null,
  industry: null,
  phone: null,
  email: null,
  website: null,
  address1: null,
  city: 'Port Alder',
}

const BLANK_SERVICE: Partial<CompanyService> = {
  description: '',
  category: '',
  price_type: 'reference',
  price_min: null,
  price_max: null,
  unit: '',
  is_active: 1,
}

const BLANK_PRODUCT: Partial<CompanyProduct> = {
  description: '',
  category: '',
  sku: '',
  price: null,
  price_range_min: null,
  price_range_max: null,
  unit: '',
  quoting_permission: 'quote_directly',
  status: 'active',
  source: 'manual',
}

const INDUSTRIES: Record<string, string> = {
  'Whitfield Homes': 'Real estate',
  'Milton Bakery': 'Food',
  'Dunmore Parish': 'Church',
}

const COMPANIES: Partial<Company>[] = [
  {
    company_name: ACCOUNT.name,
    is_internal: 1,
    type: 'Contractor',
    industry: 'Roofing',
    phone: '(555) 010-0100',
    email: `office@${ACCOUNT.slug}.example`,
    website: `https://${ACCOUNT.slug}.example`,
    address1: '7 Mill Lane',
  },
  ...CUSTOMERS.flatMap(({ company, phone, email, address }): Partial<Company>[] =>
    company
      ? [
          {
            company_name: company,
            type: 'Customer',
            industry: INDUSTRIES[company] ?? null,
            phone,
            email,
            address1: address,
          },
        ]
      : [],
  ),
  ...SUPPLIERS.map(({ company, phone, email, website, address }): Partial<Company> => ({
    company_name: company,
    type: 'Supplier',
    industry: 'Building materials',
    phone,
    email,
    website,
    address1: address,
  })),
]

const SERVICES: Partial<CompanyService>[] = [
  {
    name: 'New roof',
    description: 'Old roof off, new one on, waste taken away.',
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
]

const PRODUCTS: Partial<CompanyProduct>[] = [
  {
    name: 'Architectural shingles, slate grey',
    category: 'Roofs',
    sku: 'SH-210',
    price: 94,
    unit: 'bundle',
  },
  { name: 'Chimney flashing', category: 'Metal', sku: 'FL-014', price: 12.5, unit: 'piece' },
  { name: 'Drip edge', category: 'Metal', sku: 'FL-020', price: 1.9, unit: 'foot' },
  {
    name: 'Aluminium gutter, 5 in',
    category: 'Gutters',
    sku: 'GU-005',
    price_range_min: 9,
    price_range_max: 14,
    unit: 'foot',
    quoting_permission: 'range_only',
  },
]
