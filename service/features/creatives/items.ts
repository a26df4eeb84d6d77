/*
 * Keeps everything that the design studio saves besides designs in one table and offers routes to
 * list, open, save and delete it. The content of an item is a loose `data` object, which is
 * checked against the schema of its kind, if there is one. Lists leave the content out, and the
 * route for a single item adds it together with details of the files it refers to. The table is
 * filled with samples at the start and returned, so that other features can work on the same
 * items.
 */
import { brandAssets, type BrandKit } from '../../../src/creatives/document/brand.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../../src/lib/read.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import companies from '../companies/companies.ts'
import files from '../files/files.ts'
import fonts from './fonts.ts'
import media from './media.ts'
import { createSampleBrands } from './sampleBrands.ts'
import { createSampleDesignComponents } from './sampleComponents.ts'
import { createSampleDesignTemplates } from './sampleTemplates.ts'

type Kind = keyof typeof KINDS

export interface StoredItem {
  id: number
  kind: Kind
  name: string
  revision: number
  data: Record<string, unknown>
  updated_at: string
  /** Earlier versions of a 3D prototype. */
  earlier?: Pick<StoredItem, 'revision' | 'data' | 'updated_at'>[]
}

/**
 * What the editor sends to save or delete. Without an `id`, a new item is created.
 */
interface Write {
  id: number
  kind: Kind
  data: Record<string, unknown>
  expected_revision: number
  delete: boolean
  editor_version: number
}

/**
 * The kinds of items that the design studio can save. The value is the `schema` that the item's
 * data must have, or null if it has none.
 */
const KINDS = {
  brand: null,
  template: 'qv_creative_v1',
  component: 'qv_creative_v1',
  cad: 'qv_creative_cad_v1',
  video: null,
}

const PAGE_SIZE = 50
/**
 * Saves from pages with another number are refused, so raising it forces open editors to refresh.
 */
const EDITOR_VERSION = 7

/**
 * Items that the design studio saves besides designs: brand kits, templates, components, 3D
 * prototypes and videos.
 */
export default function items(world: World): Table<StoredItem> {
  const { pictures } = world.use(media)
  const storedFiles = world.use(files)
  const { getCatalog } = world.use(fonts)
  const table = world.table<StoredItem>({
    item: 'item',
    revision: true,
    // The replaced version goes to the end of the list, so `earlier` runs from oldest to newest.
    save: (item, previous) =>
      previous?.kind === 'cad'
        ? { ...item, earlier: [...(previous.earlier ?? []), previous] }
        : item,
    blank: () => ({ updated_at: new Date().toISOString() }),
    check: {
      kind: (kind) => !(kind && kind in KINDS) && 'This can’t be saved here.',
      // Brand kits and videos have null in `KINDS`, so their data isn't checked. A template must
      // have `qv_creative_v1`. An unknown kind also passes here, because the check above already
      // reports it.
      data: (data, { kind }) =>
        KINDS[kind] && data?.['schema'] !== KINDS[kind] ? 'This document can’t be read.' : false,
      name: (name) =>
        (!name?.trim() || name.length > 190) && 'Give it a name of up to 190 characters.',
    },
    // Newest first, and the higher ID first if the times are equal. Comparing the times as text
    // works as long as they share one ISO format.
    sort: (one, other) => other.updated_at.localeCompare(one.updated_at) || other.id - one.id,
  })
  const bakery = world
    .use(companies)
    .companies.all()
    .find(({ company_name }) => company_name === 'Milton Bakery')
  const brands = createSampleBrands({ ...pictures, bakery: bakery?.id ?? null })
  // `saves` is only an instruction for this loop and is kept out of the stored data. The first kit
  // is dated with the offset -4, the second with -13.
  brands.forEach(({ saves, ...data }, index) => {
    const updated_at = dateTimeFromNow(-4 - 9 * index)
    const { id } = table.add({ kind: 'brand', name: data.name, data: { ...data }, updated_at })
    // Adding the kit counts as its first save, so a kit with 3 `saves` gets two empty changes.
    for (let save = 1; save < saves; save++) table.change(id, {})
  })

  // The templates are based on the first brand kit, so there must be at least one.
  for (const data of createSampleDesignTemplates(brands[0]!))
    table.add({
      kind: 'template',
      name: data.title,
      data: { ...data },
      updated_at: dateTimeFromNow(-12),
    })
  for (const data of createSampleDesignComponents())
    table.add({ kind: 'component', name: data.title, data, updated_at: dateTimeFromNow(-30) })

  const getAssetsWithFileInfo = (kit: BrandKit) =>
    brandAssets(kit).map((asset) => {
      const content = storedFiles.find(asset.file_id)?.content
      // An asset that doesn't refer to a file counts as available, although it has no type or
      // size. It is only unavailable if its file is gone.
      const isThere = asset.file_id === undefined || content !== undefined
      return {
        ...asset,
        mime: content?.type ?? null,
        size: content?.size ?? null,
        available: isThere,
      }
    })
  // Removes the content and the earlier versions, which would make lists large, and keeps only the
  // ID of a picture to show: the logo of a brand kit or the reference image of a prototype.
  const toCreativeItemResponse = ({ data, earlier: _, ...item }: StoredItem) => {
    const logo = item.kind === 'brand' && (data as unknown as BrandKit).logo_file_id
    const picture =
      item.kind === 'cad' && toObjectOrEmpty(data['design_brief'])['reference_file_id']
    return {
      ...item,
      ...(logo && { brand_thumbnail: { file_id: logo } }),
      ...(picture ? { reference_file_id: picture } : {}),
    }
  }

  world.on('GET /api/creatives/workspace', ({ query }) => {
    const { rows, pagination } = paginate(table.all(), query, PAGE_SIZE)
    // Responses for a single page only include the items.
    if (query.has('page')) return { items: rows.map(toCreativeItemResponse), pagination }
    return {
      pdf_available: true,
      raster_export_available: true,
      raster_export_formats: ['png', 'jpg', 'webp'],
      motion_export_available: false,
      font_catalog: getCatalog(),
      items: rows.map(toCreativeItemResponse),
    }
  })
  world.on('GET /api/creatives/workspace/:id', ({ params }) => {
    const item = table.get(params.id)
    const { kind, data } = item
    return {
      ...toCreativeItemResponse(item),
      data,
      ...(kind === 'brand' && {
        library_assets: getAssetsWithFileInfo(data as unknown as BrandKit),
      }),
      ...(kind === 'video' && { reference_files: getReferencedFiles(data) }),
    }
  })
  world.on('POST /api/creatives/workspace', ({ json }) => {
    const { id, kind, data, expected_revision, editor_version, ...rest } = json<Write>()
    // Comes first, so that an outdated page can neither save nor delete.
    if (editor_version !== EDITOR_VERSION)
      throw refuse(409, 'This page is out of date. Refresh it, then save.')
    // New items have no revision to compare. An existing item can't change its kind: a different
    // one is answered as if the item were missing.
    if (id && table.getAtRevision(id, expected_revision).kind !== kind)
      throw refuse(404, 'This item no longer exists.')
    // `delete` is a reserved word and can't become a variable, so it is read from `rest`. Deleting
    // is handled before the check for content, because it needs none.
    if (rest.delete) {
      table.remove(id)
      return { success: true }
    }
    if (!kind || !data) throw refuse(422, 'There’s nothing to save.')
    // Some kinds of documents have a `name`, others a `title`. If there is neither, the empty text
    // fails the table's check of the name.
    const name = toTextOrEmpty(data['name'] ?? data['title'])
    const written = { kind, data, name, updated_at: new Date().toISOString() }
    const saved = id ? table.change(id, written) : table.add(written)
    return { id: saved.id, revision: saved.revision }
  })

  // Files that no longer exist are left out, unlike the assets of brand kits, which are listed as
  // unavailable. That is why `available` can be a constant here.
  const getReferencedFiles = (data: Record<string, unknown>) => {
    const references = Array.isArray(data['references']) ? data['references'] : []
    return references.flatMap((reference: { file_id?: number }) => {
      const file = storedFiles.find(reference.file_id)
      if (!file) return []
      const { name, type: mime } = file.content
      return [{ id: file.id, name, title: file.title, mime, available: true }]
    })
  }
  return table
}
