import { settings } from '../../../lib/read.ts'
import { priceText, readService, type CompanyService } from '../company.ts'
import type { RowsOptions } from '../rows/createRows.ts'
import { rowRequests } from '../rows/requests.ts'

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

export const serviceRows = (
  companyId: number,
  onWrite: () => void,
): RowsOptions<CompanyService> => ({
  ...rowRequests<CompanyService>({
    companyId,
    list: 'services',
    rowsIn: ({ services }) => services,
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
      // The response may only contain the id.
      const stored = settings(readService.shape)(answer['service'] ?? answer)
      return stored.id ? stored : undefined
    },
    unreadable: 'The save response was incomplete. Reload Services before trying again.',
  }),
  blank: () => NEW_SERVICE,
  check: ({ name }) => (name.trim() ? null : 'Service name is required'),
  question: 'Delete this service?',
  onWrite,
  numbers: ['price_min', 'price_max'],
})

/** Price of a service as shown on its card: "$540.00–$720.00 / square". */
export function priceLine({ price_type, price_min, price_max, unit }: CompanyService): string {
  if (price_type === 'reference') return 'Reference pricing'
  const bounds = price_type === 'range' ? [price_min, price_max] : [price_min]
  const amount = bounds.map((price) => priceText(price) ?? '—').join('–')
  const per = unit || (price_type === 'hourly' ? 'hour' : '')
  return per ? `${amount} / ${per}` : amount
}
