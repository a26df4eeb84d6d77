/*
 * Lets an editor change the records that `hostedContent` keeps, look at earlier versions, preview
 * unsaved work and set what search engines show. Saving an existing record and restoring a version
 * take the same path: compare the client's hash with the current one, store a copy of the current
 * state, then change the record. A preview renders the values from the request and stores nothing.
 */
import { escapeXml } from '../../company/xml.ts'
import { refuse, type World } from '../../world/world.ts'
import hostedContent, {
  renderContentHtml,
  addContentHash,
  type ContentKind,
  type SiteContent,
} from './hostedContent.ts'
import hostedMedia from './hostedMedia.ts'
import hostedWorkspace, {
  getSearchResultsPage,
  throwIfContentChanged,
  getCurrentSiteTime,
} from './hostedWorkspace.ts'

/**
 * Values that steer a save. They are taken out before the rest is stored, and `expected_hash` is
 * the `content_hash` that the client last read.
 */
interface SaveOptions {
  id: number
  expected_hash: string
  sections_mode: string
}

/**
 * The state of a record before a change. `id` belongs to the copy, `record_id` to the page,
 * article or event.
 */
interface Copy {
  id: number
  record_id: number
  created_at: string
  payload: SiteContent
}

type SeoValues = Pick<SiteContent, 'seo_title' | 'meta_description'>

/**
 * The `revisions` query names kinds in the singular, the table stores them as `pages` and
 * `events`.
 */
const CONTENT_KINDS = { page: 'pages', blog: 'blog', event: 'events' } as const
const COPIES_PER_PAGE = 5

/**
 * Endpoints for the editor of a hosted site: its content, earlier versions, the preview and the
 * search engine settings.
 */
export default function hostedEditor(world: World) {
  const { registerSection, registerChange, registerAction } = world.use(hostedWorkspace)
  const content = world.use(hostedContent)
  const copies = world.table<Copy>({ item: 'saved copy' })
  // The deep clone separates the copy from the live record, including nested sections, so later
  // changes can't reach into the history.
  const storeEarlierVersion = (record: SiteContent) =>
    copies.add({
      record_id: record.id,
      created_at: getCurrentSiteTime(),
      payload: structuredClone(record),
    })

  for (const kind of ['pages', 'blog', 'events'] as const)
    registerChange<SiteContent & SaveOptions>(`${kind}.save`, (values) => {
      const { id, expected_hash, sections_mode, sections, ...fields } = values
      if (!fields.title?.trim()) throw refuse(422, 'Give it a title.')
      // Sections are replaced as a whole or not at all, so a request that sends them must say so.
      // Without `sections`, the stored ones stay as they are.
      if (sections && sections_mode !== 'replace')
        throw refuse(422, 'Enter what the sections are for.')
      // An empty slug is derived from the title. Each run of other characters becomes one hyphen,
      // so “Gutters & roofs” gives `gutters-roofs`.
      const slug = fields.slug || fields.title.toLowerCase().replaceAll(/[^a-z\d]+/g, '-')
      // Stays undefined if the request has no sections, and spreading undefined adds nothing.
      // Sections that already have an id keep it, new ones get the next.
      const parts = sections && {
        sections: sections.map((part) => ({
          ...part,
          id: getContentSectionId(part) ?? world.nextId(),
        })),
      }
      // Without an id this is a new record, with no hash to compare and no earlier state to copy.
      // `kind` follows the spread, so the name of the action decides it and not the request.
      if (id === undefined) {
        const newRecord = {
          ...fields,
          ...parts,
          slug,
          kind,
          created_at: getCurrentSiteTime(),
          updated_at: getCurrentSiteTime(),
        }
        content.add(newRecord)
        return {}
      }
      // The order matters: a rejected save must not leave a copy behind, and the copy has to be
      // taken before the change.
      const existing = content.get(id)
      throwIfContentChanged(expected_hash, addContentHash(existing).content_hash)
      storeEarlierVersion(existing)
      content.change(id, { ...fields, ...parts, slug, updated_at: getCurrentSiteTime() })
      return {}
    })

  registerSection('revisions', ({ query }) => {
    // An unknown kind gives undefined, which matches no record and leads to the 404 below.
    const kind = CONTENT_KINDS[query.get('kind') as keyof typeof CONTENT_KINDS]
    const record = content.get(query.get('id'))
    if (record.kind !== kind) throw refuse(404, 'This record no longer exists.')
    const recordCopies = copies
      .all()
      .filter(({ record_id }) => record_id === record.id)
      .toReversed()
    // Pages count from 1. With 12 copies, page 2 holds the entries at 5 to 9 and there are 3
    // pages. An empty history still reports one page.
    const page = Number(query.get('page') ?? 1)
    const chosen = copies.find(query.get('revision_id'))
    // `head` is the number of copies. The client sends it back as `expected_head` when it restores
    // one.
    return {
      items: recordCopies
        .slice((page - 1) * COPIES_PER_PAGE, page * COPIES_PER_PAGE)
        .map(({ id, created_at }) => ({ id, created_at })),
      pages: Math.max(1, Math.ceil(recordCopies.length / COPIES_PER_PAGE)),
      ...(chosen && { selected: { id: chosen.id, payload: chosen.payload } }),
      current: addContentHash(record),
      head: recordCopies.length,
    }
  })
  registerChange<{ id: number; revision_id: number; expected_hash: string; expected_head: number }>(
    'revisions.restore',
    ({ id, revision_id, expected_hash, expected_head }) => {
      const existing = content.get(id)
      throwIfContentChanged(expected_hash, addContentHash(existing).content_hash)
      const recordCopies = copies.all().filter(({ record_id }) => record_id === existing.id)
      // If the history was opened with 3 copies and someone has saved since, there are 4 now and
      // the restore is refused.
      if (expected_head !== recordCopies.length)
        throw refuse(422, 'Another copy has been saved since you opened this. Refresh the history.')
      // Only these fields go back. The slug, the status, the publication date and the search
      // engine values stay current, so a restore doesn't publish or withdraw anything.
      const { title, content_html, description_html, sections, starts_at, ends_at, venue } =
        copies.get(revision_id).payload
      const before = { title, content_html, description_html, sections, starts_at, ends_at, venue }
      // The state that is about to be replaced becomes a copy too, so a restore can be undone by
      // another one.
      storeEarlierVersion(existing)
      return {
        record: addContentHash(
          content.change(existing.id, { ...before, updated_at: getCurrentSiteTime() }),
        ),
      }
    },
  )

  registerSection('page-options', () => ({
    items: getContentOfKind('pages').map(({ id, title }) => ({ id, title })),
  }))
  /**
   * Embeds the site's images in the HTML of the preview, because a preview can't load anything from
   * this service.
   */
  const embedImages = (html: string) =>
    html.replaceAll(/(?<=<img\b[^>]*\ssrc=")[^"]+/g, (address) => {
      // Comparing the end lets both `/uploads/…` and a full address with a host find the image.
      // Addresses that belong to no stored image stay unchanged.
      const image = world
        .use(hostedMedia)
        .all()
        .find(({ url_path }) => address.endsWith(url_path))
      return image ? `data:${image.mime_type};base64,${image.bytes.toString('base64')}` : address
    })
  registerAction<{ values: { record: SiteContent; kind: ContentKind } }>(
    'preview',
    ({ values }) => {
      if (!values) throw refuse(422, 'There’s nothing to preview.')
      return {
        html: `<!doctype html><html><head><style>body{font:16px/1.6 Georgia,serif;max-width:44rem;margin:2rem auto;padding:0 1rem}img{max-width:100%}</style></head><body><h1>${escapeXml(values.record.title)}</h1>${embedImages(renderContentHtml(values.record))}</body></html>`,
      }
    },
  )

  const getContentOfKind = (kind: ContentKind) =>
    content.all().filter((record) => record.kind === kind)
  // A page called “Contact” without its own title gets “Contact | Storm Damage Help”. The default
  // description needs a slug and the status `published`, so a draft without one stays empty and is
  // listed with an issue.
  const getSeoValuesOrDefaults = ({ title, slug, status, ...record }: SiteContent): SeoValues => ({
    seo_title: record.seo_title || `${title} | Storm Damage Help`,
    meta_description:
      record.meta_description ||
      (slug && status === 'published' ? `${title}: help at any hour.` : ''),
  })
  registerSection('seo', ({ query }) => {
    const { items, ...page } = getSearchResultsPage(content.all(), query, ({ title }) => title)
    return {
      ...page,
      items: items.map((record) => {
        const { seo_title, meta_description } = getSeoValuesOrDefaults(record)
        const { id, kind, title, status } = record
        // The default ending takes 20 characters, so a title of more than 40 already goes past the
        // limit of 60.
        const issues = [
          ...(meta_description ? [] : ['There’s no search description.']),
          ...(seo_title.length > 60 ? ['The search title is too long.'] : []),
        ]
        return {
          id,
          kind,
          title,
          status,
          search_title: seo_title,
          description: meta_description,
          issues,
        }
      }),
    }
  })
  registerSection('seo_detail', ({ query }) => {
    const record = content.get(query.get('id'))
    return { record: { id: record.id, kind: record.kind, values: getSeoValuesOrDefaults(record) } }
  })
  registerChange<{ id: number; values: SeoValues }>('seo.save', ({ id, values }) => {
    if (!values) throw refuse(422, 'There’s nothing to save.')
    // Picks the two values by name, so nothing else in the request reaches the record. The content
    // hash covers these fields as well: if they change, an editor that was opened earlier has its
    // next save refused.
    const { seo_title, meta_description } = values
    content.change(id, { seo_title, meta_description })
    return {}
  })
}

/**
 * Sections are typed as plain objects, so the `in` check is what allows access to `id`.
 */
const getContentSectionId = (section: object) => ('id' in section ? section.id : undefined)
