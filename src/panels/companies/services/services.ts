import { partialObject, type Fields } from '../../../lib/read.ts'
import { readService, type CompanyService } from '../company.ts'
import { formatPrice } from '../prices.ts'
import type { EditableRowsOptions } from '../rows/createEditableRows.ts'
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
): EditableRowsOptions<CompanyService> => ({
  ...createCompanyRowRequests<CompanyService>({
    companyId,
    list: 'services',
    getRows: ({ services }) => services,
    fieldNames: [
      'name',
      'description',
      'category',
      'price_type',
      'price_min',
      'price_max',
      'unit',
      'is_active',
    ],
    readCreatedRow: readServiceResponse,
    readUpdatedRow: readServiceResponse,
    unconfirmedMessage: 'The save response was incomplete. Reload Services before trying again.',
  }),
  createBlankRow: () => NEW_SERVICE,
  validate: ({ name }) => (name.trim() ? null : 'Service name is required'),
  deleteQuestion: 'Delete this service?',
  onWrite,
  numericFields: ['price_min', 'price_max'],
})

/** Leaves out missing fields, unlike `readService`. */
export const readGivenServiceFields = partialObject(readService.shape)

/** Only a response with an id confirms that the service was saved. */
function readServiceResponse(response: Fields): Partial<CompanyService> | undefined {
  // The response may only contain some of the fields, such as the id.
  const storedValues = readGivenServiceFields(response['service'] ?? response)
  return storedValues.id ? storedValues : undefined
}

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
