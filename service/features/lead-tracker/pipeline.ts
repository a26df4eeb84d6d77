/*
 * Registers the dashboard's "sales" section. Nothing is read at registration beyond fetching the
 * request service; the callback gathers quote requests, contacts and sent documents when the
 * section is built, so the numbers follow the current data. Each count is taken from the list it
 * was filtered from.
 */
import { getFirstItemListTotal } from '../../../src/panels/companies/documents/blocks/pricing.ts'
import { getDocumentTypeLabel } from '../../../src/panels/companies/documents/vocabulary.ts'
import type { World } from '../../world/world.ts'
import companyDocuments from '../companies/documents.ts'
import { listAccessibleContacts } from '../contacts/contacts.ts'
import dashboard from '../home/dashboard.ts'
import serviceRequests, { isOpenInboxRequest } from '../service-requests/requests.ts'

/**
 * The dashboard's section about potential sales: requests for a quote, leads, and documents that
 * customers haven't answered yet.
 */
export default function salesPipeline(world: World) {
  const requests = world.use(serviceRequests)

  world.use(dashboard).registerSection('sales', () => {
    // Both conditions matter: a quote request that has left the open inbox drops out of the count
    // and the list alike, because both come from this array.
    const quotes = requests
      .all()
      .filter((request) => request.request_type === 'quote' && isOpenInboxRequest(request))
    const people = listAccessibleContacts(world)
    const sent = world
      .use(companyDocuments)
      .documents.all()
      .filter(({ status }) => status === 'sent')
    // Documents without blocks pass an empty list to the total. Quote requests carry an amount of
    // null, so sums of money come from the documents alone.
    return {
      quote_requests: quotes.length,
      contact_leads: people.filter(({ type }) => type === 'lead').length,
      contact_clients: people.filter(({ type }) => type === 'client').length,
      quotes: quotes.map(({ id, client_name, subject, status, priority }) => ({
        id,
        client_name,
        subject,
        status,
        priority,
        amount: null,
      })),
      documents: sent.map((document) => ({
        id: document.id,
        name: document.name,
        type: getDocumentTypeLabel(document.doc_type),
        status: document.status,
        total_amount: getFirstItemListTotal(document.blocks ?? []),
        company_id: document.company_id,
      })),
      actions: { service_requests: true, create_estimate: true },
    }
  })
}
