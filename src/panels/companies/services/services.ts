import { partialObject } from '../../../lib/read.ts'
import { formatPrice, readService, type CompanyService } from '../company.ts'
import type { RowsOptions } from '../rows/createRowsStore.ts'
import { createCompanyRowRequests } from '../rows/requests.ts'

export const PRICE_TYPES = [
  { value: 'reference', label: 'Reference' },
  { value: 'fixed', label: 'Fixed' },
  { value: 'range', label: 'Range' },
  { value: 'hourly', label: 'Hourly' },
]

export const NEW_SERVICE: CompanyService = {
  id: 0,
  name: '',
  description: '',
  category: '',
  price_type: 'reference',
  price_min: null,
  price_max: null,
  unit: '',
  is_active: 1,
}

export const getCompanyServiceRowsOptions = (
  companyId: number,
  onWrite: () => void,
): RowsOptions<CompanyService> => ({
  ...createCompanyRowRequests<CompanyService>({
    companyId,
    list: 'services',
    getRows: ({ services }) => services,
    fields: [
      'name',
      'description',
      'category',
      'price_type',
      'price_min',
      'price_max',
      'unit',
      'is_active',
    ],
    read(answer) {
      // Only use the fields that the response contains. It may only contain the id.
      const stored = partialObject(readService.shape)(answer['service'] ?? answer)
      return stored.id ? stored : undefined
    },
    unreadable: 'The save response was incomplete. Reload Services before trying again.',
  }),
  blank: () => NEW_SERVICE,
  check: ({ name }) => (name.trim() ? null : 'Service name is required'),
  deleteQuestion: 'Delete this service?',
  onWrite,
  numericFields: ['price_min', 'price_max'],
})

/** Returns the price of a service as its card shows it, such as "$540.00–$720.00 / square". */
export function formatServiceCardPrice({
  price_type,
  price_min,
  price_max,
  unit,
}: CompanyService): string {
  if (price_type === 'reference') return 'Reference pricing'
  const bounds = price_type === 'range' ? [price_min, price_max] : [price_min]
  const amount = bounds.map((price) => formatPrice(price) ?? '—').join('–')
  const unitName = unit || (price_type === 'hourly' ? 'hour' : '')
  return unitName ? `${amount} / ${unitName}` : amount
}
