/*
 * Manages the websites on which the chat can run, the business each one represents, and the
 * settings and download needed to embed the chat. The endpoints that add, change or remove a
 * website answer with the complete list, built anew from the tables of websites and companies. The
 * widget key lives in a variable of this function, shared by the setup endpoint and the embed
 * settings that chats.ts returns.
 */
import { strToU8, zipSync } from 'fflate'
import { ACCOUNT } from '../../company/company.ts'
import { refuse, type World } from '../../world/world.ts'
import companies from '../companies/companies.ts'

interface Website {
  id: number
  origin: string
  /**
   * Null means that no business is chosen, which the response counts as available.
   */
  company_id: number | null
}

/**
 * Endpoints for the websites on which the company's chat can run. For each website, the user
 * chooses the business that the chat represents.
 */
export default function chatWebsites(world: World) {
  let key = ''
  const websites = world.table<Website>({
    item: 'website',
    blank: { company_id: null },
    sample: [
      { origin: 'https://www.brightwater.example' },
      // Sample of a website whose business was deleted.
      { origin: 'https://sheds.brightwater.example', company_id: 999_999 },
    ],
  })
  const getOwnBusinesses = () =>
    world
      .use(companies)
      .companies.all()
      .filter(({ relationship }) => relationship === 'owned')
      .map(({ id, company_name: name }) => ({ id, name, primary: name === ACCOUNT.name }))

  // Looks up the owned businesses once and checks each website against them. A website keeps its
  // company_id when that business is gone and is then reported with business_available false.
  function createWebsitesResponse() {
    const owned = getOwnBusinesses()
    return {
      origins: websites.all().map((website) => ({
        ...website,
        business_available:
          website.company_id === null || owned.some(({ id }) => id === website.company_id),
      })),
      businesses: owned,
      business_selection_available: true,
    }
  }
  // Gives null for a missing or null id, so a PUT without company_id clears the choice. The
  // comparison is strict: the text "5" is refused even if business 5 exists.
  const validateBusinessId = (companyId: unknown) => {
    if (companyId === null || companyId === undefined) return null
    if (getOwnBusinesses().some(({ id }) => id === companyId)) return Number(companyId)
    throw refuse(422, 'Choose one of your own businesses.')
  }

  world.on('POST /api/website-chat-settings/setup', () => {
    key ||= 'wk_brightwater_7f3a'
    return { widget_key: key }
  })
  world.on('GET /api/website-chat-settings/origins', createWebsitesResponse)
  world.on('POST /api/website-chat-settings/origins', ({ json }) => {
    const { origin = '', company_id } = json<Website>()
    const written = /^https?:\/\//i.test(origin) ? origin : `https://${origin}`
    const errors: Record<string, string[]> = {}
    const url = URL.canParse(written) ? new URL(written) : null
    // An unparsable address leaves url null, which also ends up in this branch; that is why url
    // can be asserted below. A host without a dot, such as "localhost", is refused too. Duplicates
    // are compared by origin, so another path on a listed website counts as the same one, but http
    // and https differ.
    if (!url?.hostname.includes('.')) errors['origin'] = ['Enter a full web address.']
    else if (websites.all().some((website) => website.origin === url.origin))
      errors['origin'] = ['This website is already on the list.']
    if (errors['origin']) throw refuse(422, { message: 'This website can’t be added.', errors })
    // The business is validated while the arguments are evaluated, so a refused business adds no
    // website.
    websites.add({ origin: url!.origin, company_id: validateBusinessId(company_id) })
    return createWebsitesResponse()
  })
  world.on('PUT /api/website-chat-settings/origins/:id', ({ params, json }) => {
    websites.change(params.id, { company_id: validateBusinessId(json<Website>().company_id) })
    return createWebsitesResponse()
  })
  world.on('DELETE /api/website-chat-settings/origins/:id', ({ params }) => {
    websites.remove(websites.get(params.id).id)
    return createWebsitesResponse()
  })
  world.on('GET /downloads/quorvin-chat-widget.zip', () => {
    const archive = zipSync({
      'quorvin-chat-widget/readme.txt': strToU8('Copy this folder to wp-content/plugins.\n'),
    })
    return new Response(archive, {
      headers: {
        'Content-Type': 'application/zip',
        'Content-Disposition': 'attachment; filename="quorvin-chat-widget.zip"',
      },
    })
  })

  return {
    // A function rather than a fixed object, so that each call reads the key as it is after setup.
    getEmbedSettings: () => ({
      api_url: 'https://app.quorvin.example',
      widget_key: key,
      accent: '#f57f32',
      title: ACCOUNT.name,
      company: ACCOUNT.name,
      logo: '',
    }),
  }
}
