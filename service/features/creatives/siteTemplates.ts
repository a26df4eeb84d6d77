/*
 * Registers endpoints that list, read, save and export website templates, which are kept in memory
 * in a map from a template's key to its versions, oldest first. Saving only appends, so a
 * version's revision is its index plus 1, and reading relies on that. The map belongs to one call
 * of the function, so its content is lost when the process ends.
 */
import { zipSync } from 'fflate'
import type { SiteTemplate } from '../../../src/creatives/mockups/site/template.ts'
import { createDownloadResponse } from '../../world/download.ts'
import { refuse, type World } from '../../world/world.ts'

interface Version {
  revision: number
  created_at: string
  document: SiteTemplate
}

/**
 * Endpoints for templates of websites that the service hosts, with all versions of each template.
 */
export default function siteTemplates(world: World) {
  const templates = new Map<string, Version[]>()
  // Refuses a missing or unknown key with a 404, so callers can rely on at least one version.
  const getTemplateVersions = (key: string | null) => {
    const versions = templates.get(key ?? '')
    if (!versions?.length) throw refuse(404, 'This template no longer exists.')
    return versions
  }
  const PATH = '/api/creatives/site-templates'
  world.on(`GET ${PATH}/list`, () => ({
    items: [...templates].map(([template_key, versions]) => ({
      template_key,
      name: versions.at(-1)!.document.name,
      revision: versions.length,
    })),
  }))
  world.on(`GET ${PATH}/read`, ({ query }) => {
    const versions = getTemplateVersions(query.get('key'))
    // A missing, zero or non-numeric revision selects the latest one. With three versions,
    // `revision=2` reads index 1, and `revision=4` is refused.
    const requestedRevision = Number(query.get('revision')) || versions.length
    const found = versions[requestedRevision - 1]
    if (!found) throw refuse(404, 'This version no longer exists.')
    return {
      document: found.document,
      revision: found.revision,
      history: versions.map(({ revision, created_at }) => ({ revision, created_at })).toReversed(),
    }
  })
  world.on(`POST ${PATH}/save`, ({ json }) => {
    const { document, expected_revision = 0 } = json<{
      document: SiteTemplate
      expected_revision: number
    }>()
    if (!document?.key || !document.name.trim()) throw refuse(422, 'Give the design a name.')
    const versions = templates.get(document.key) ?? []
    // A new template expects revision 0. If two editors both opened revision 3, the first save
    // makes 4, and the second is refused instead of hiding that change.
    if (versions.length !== expected_revision)
      throw refuse(409, 'This design has changed since you opened it. Open it again first.')
    const revision = versions.length + 1
    templates.set(document.key, [
      ...versions,
      { revision, created_at: new Date().toISOString(), document },
    ])
    return { success: true, document, revision, message: `Saved as revision ${revision}.` }
  })
  world.on(`GET ${PATH}/export`, ({ query }) => {
    const { document } = getTemplateVersions(query.get('key')).at(-1)!
    const bytes = new TextEncoder().encode(JSON.stringify(document, null, 2))
    const archive = zipSync({ 'template.json': bytes })
    return createDownloadResponse(
      new File([new Uint8Array(archive)], `${document.key}.zip`, { type: 'application/zip' }),
    )
  })
}
