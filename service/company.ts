import type { Bootstrap } from '../src/lib/session.ts'

/** Brightwater Roofing: the small company that lives in the sample data. */
export const ACCOUNT = { id: 1, name: 'Brightwater Roofing', slug: 'brightwater' }

export const PEOPLE = [
  { id: 11, name: 'Maya Lindqvist', preferred_name: 'Maya', role: 'admin' },
  { id: 12, name: 'Tom Okafor', preferred_name: 'Tom', role: 'staff' },
  { id: 13, name: 'Priya Raman', preferred_name: 'Priya', role: 'staff' },
  { id: 14, name: 'Dana Whitfield', preferred_name: 'Dana', role: 'client' },
  { id: 15, name: 'Ines Carvalho', preferred_name: 'Ines', role: 'super_admin' },
  { id: 16, name: 'Noor Haddad', preferred_name: 'Noor', role: 'admin' },
] as const satisfies readonly { role: Bootstrap['role']; [field: string]: unknown }[]

export const emailOf = ({ preferred_name }: { preferred_name: string }) =>
  `${preferred_name.toLowerCase()}@${ACCOUNT.slug}.example`

/**
 * Whom it works for. Contacts, leads, invoices and letters are about these, so that the sample data
 * tells one story; it buys from Alder Roofing Supply and Northyard.
 */
export const CUSTOMERS = [
  {
    company: 'Whitfield Homes',
    name: 'Dana Whitfield',
    email: 'dana@whitfield.example',
    phone: '(555) 010-0112',
    address: '12 Harbor Street',
  },
  {
    company: 'Milton Bakery',
    name: 'Joan Milton',
    email: 'joan@miltonbakery.example',
    phone: '(555) 010-0135',
    address: '3 Quay Road',
  },
  {
    company: 'Dunmore Parish',
    name: 'Paul Garrow',
    email: 'office@dunmore.example',
    phone: '(555) 010-0158',
    address: '1 Dunmore Hill',
  },
  {
    company: null,
    name: 'Edwin Hale',
    email: 'hale@mail.example',
    phone: '(555) 010-0171',
    address: '8 Oak Lane',
  },
] as const
