import { createHttpClient } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { path } from '../../../lib/urls.ts'
import { brandAssets, type BrandKit, type ResolvedBrandAsset } from '../../document/brand.ts'
import { buildBrandGuideHtml, createColorsCsv, type ArchivedAsset } from './guide.ts'
import { getFileExtension, toSafeFileName } from './formatting.ts'

const MB = 1024 * 1024
/** Maximum size of all files in the ZIP archive of a brand kit together, in bytes. */
const MAX_ARCHIVE_BYTES = 50 * MB
const TOO_LARGE = 'exceeds the 50 MB archive limit; download this original separately'
const FILE_TIMEOUT_MS = 30_000

export interface BrandArchive {
  blob: Blob
  filename: string
  /** Files that couldn't be included in the archive, each with the reason. */
  omissions: string[]
}

const download = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: (status) => `download unavailable (${status})`,
})

/** Downloads a file. The timeout includes the whole content, not only the response headers. */
const downloadStoredFile = (id: number): Promise<Response> =>
  download(path`/api/files/${id}/download`, {
    read: 'response',
    signal: AbortSignal.timeout(FILE_TIMEOUT_MS),
  })

/**
 * Builds a ZIP archive of a brand kit. It contains a brand guide, the colors, the kit's data and
 * all files that can be downloaded.
 */
export async function buildBrandKitArchive(
  kit: BrandKit,
  revision: number,
  downloadFile = downloadStoredFile,
): Promise<BrandArchive> {
  const { zipSync } = await import('fflate')
  const entries: Record<string, Uint8Array> = {}
  const omissions: string[] = []
  const assets: ArchivedAsset[] = []
  let total = 0
  for (const [index, asset] of brandAssets(kit).entries()) {
    if (!asset.file_id) {
      assets.push({ ...asset, archive_path: null })
      omissions.push(
        `${asset.title}: linked design ${asset.design_id ?? ''}; export the design separately.`,
      )
      continue
    }
    try {
      const { bytes, type } = await downloadFileWithinLimit(
        asset.file_id,
        MAX_ARCHIVE_BYTES - total,
        downloadFile,
      )
      total += bytes.length
      const archivePath = getArchivePath(asset, index + 1, type)
      entries[archivePath] = bytes
      assets.push({ ...asset, archive_path: archivePath })
    } catch (failure) {
      assets.push({ ...asset, archive_path: null })
      omissions.push(`${asset.title}: ${getErrorMessage(failure) || 'unavailable'}`)
    }
  }

  const addTextFileToArchive = (name: string, text: string) => {
    entries[name] = new TextEncoder().encode(text)
  }
  const toIndentedJson = (value: unknown) => JSON.stringify(value, null, 2)
  addTextFileToArchive(
    'brand-kit.json',
    toIndentedJson({ schema: 'qv_brand_archive_v1', revision, brand: kit }),
  )
  addTextFileToArchive('assets.json', toIndentedJson(assets))
  // The byte order mark makes spreadsheet apps read the file as UTF-8.
  addTextFileToArchive('colors.csv', `\uFEFF${createColorsCsv(kit)}`)
  addTextFileToArchive('brand-guide.html', buildBrandGuideHtml(kit, revision, assets))
  addTextFileToArchive('README.txt', README + (omissions.join('\n') || 'None.'))

  // Don't compress the archive: pictures, videos and documents are already compressed.
  const bytes = zipSync(entries, { level: 0 }) as Uint8Array<ArrayBuffer>
  const blob = new Blob([bytes], { type: 'application/zip' })
  return { blob, filename: `${toSafeFileName(kit.name)}-brand-kit.zip`, omissions }
}

function getArchivePath(asset: ResolvedBrandAsset, position: number, contentType: string): string {
  const extension = getFileExtension(asset.mime || contentType)
  const name = `${position}-${toSafeFileName(asset.title)}`
  // The title of an uploaded file may already end with the extension.
  const hasExtension = name.toLowerCase().endsWith(`.${extension}`)
  return `assets/${hasExtension ? name : `${name}.${extension}`}`
}

const README = `Open brand-guide.html in a browser to read or print. brand-kit.json retains the saved kit data; colors.csv is spreadsheet-ready. assets.json maps originals and linked designs. This archive can contain private notes; review before sharing. Font names are recorded; font software is not redistributed. CMYK/Pantone are reference labels, not certified print conversions. Importing this archive into Quorvin is not yet supported.

Omissions:
`

/**
 * Downloads a file for the archive, but stops as soon as it exceeds the space that is left there.
 * The `Content-Length` header alone isn't enough to check this, because it may be missing or wrong.
 */
async function downloadFileWithinLimit(
  id: number,
  remainingBytes: number,
  downloadFile: typeof downloadStoredFile,
) {
  const response = await downloadFile(id)
  if (Number(response.headers.get('Content-Length')) > remainingBytes) {
    void response.body?.cancel()
    throw new Error(TOO_LARGE)
  }
  if (!response.body) throw new Error('download stream unavailable')
  const reader = response.body.getReader()
  const chunks: Uint8Array<ArrayBuffer>[] = []
  let size = 0
  for (;;) {
    const { done, value } = await reader.read().catch((cause: unknown) => {
      throw new Error('the download broke off', { cause })
    })
    if (done) break
    size += value.length
    if (size > remainingBytes) {
      await reader.cancel()
      throw new Error(TOO_LARGE)
    }
    chunks.push(value)
  }
  const bytes = new Uint8Array(await new Blob(chunks).arrayBuffer())
  return { bytes, type: response.headers.get('Content-Type') ?? '' }
}
