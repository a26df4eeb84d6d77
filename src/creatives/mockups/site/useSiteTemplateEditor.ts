import { useEffect, useState } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import {
  useActionRunner,
  useStableCallback,
  useUnsavedWorkTracker,
} from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { blobToBase64 } from '../../../lib/blobToBase64.ts'
import { isConflictError } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import { createSaveQueue } from '../../saveQueue.ts'
import {
  loadSiteTemplate,
  newSiteTemplate,
  saveSiteTemplate,
  type SiteSection,
  type SiteTemplate,
  type StoredTemplate,
} from './template.ts'

/**
 * The site template that is open in the editor. If it is an earlier version, saving it creates a
 * new version after the latest one.
 */
interface OpenTemplate extends StoredTemplate {
  /** Key of the page that is displayed. */
  layout: string
  isDirty: boolean
}

const createEmptySiteTemplate = (): OpenTemplate => ({
  document: newSiteTemplate(),
  revision: 0,
  history: [],
  layout: 'home',
  isDirty: false,
})

const DISCARD_QUESTION = 'Discard unsaved template changes?'
const MAX_BYTES = 8 * 1024 * 1024
export const GRAPHIC_TYPES = ['image/png', 'image/jpeg', 'image/webp']

function checkGraphicFiles(files: readonly File[]): void {
  if (files.length > 1 && files.some(({ size }) => size > MAX_BYTES))
    throw new Error('Each image must be under 8 MB.')
  if (files.some(({ size, type }) => size > MAX_BYTES || !GRAPHIC_TYPES.includes(type)))
    throw new Error('Choose a PNG, JPG or WebP image under 8 MB.')
}

/** Converts a picture to an entry for the `assets` of a site template. */
async function createAssetEntry(file: File) {
  const extension = { 'image/png': 'png', 'image/webp': 'webp' }[file.type] ?? 'jpg'
  const asset = { base64: await blobToBase64(file), alt: file.name }
  return [`assets/${createUuid()}.${extension}`, asset] as const
}

export type SiteTemplateWork = ReturnType<typeof useSiteTemplateEditor>

/** The open site template, with its unsaved changes and saved versions. */
export function useSiteTemplateEditor(isShown: boolean) {
  const [openedTemplate, setOpenedTemplate] = useState(createEmptySiteTemplate)
  const toast = useToast(6500)
  const { run, busy, isBusy, error } = useActionRunner()
  const { document, revision, layout, isDirty } = openedTemplate
  const unsaved = useUnsavedWorkTracker(isDirty && document, {
    question: DISCARD_QUESTION,
    delaysRefresh: () => isShown && isDirty,
  })

  const editTemplate = (change: (template: SiteTemplate) => SiteTemplate) =>
    setOpenedTemplate((now) => ({ ...now, document: change(now.document), isDirty: true }))

  /**
   * Loads the list of the template's versions and the latest revision number. Someone else may have
   * saved a version, and the next save has to come after it.
   */
  async function refreshTemplateHistory() {
    const stored = await loadSiteTemplate(document.key).catch(() => null)
    if (stored)
      setOpenedTemplate((now) => ({ ...now, revision: stored.revision, history: stored.history }))
  }

  const isActionRunning = useStableCallback(() => busy)
  const [saveQueue] = useState(() => createSaveQueue(isActionRunning))
  useEffect(() => {
    if (!busy) saveQueue.resume()
  }, [busy, saveQueue])
  const saveNow = useStableCallback(() =>
    run('save', async () => {
      try {
        const saved = await unsaved.trackSave(() => saveSiteTemplate(document, revision))
        setOpenedTemplate((now) => ({
          ...now,
          revision: saved.revision,
          // If the user has made changes during the save, keep them as unsaved changes.
          ...(now.document === document && { document: saved.document, isDirty: false }),
        }))
        toast(saved.message)
        emitResourceChanged(['creatives'])
      } catch (failure) {
        if (isConflictError(failure)) await refreshTemplateHistory()
        throw failure
      }
      await refreshTemplateHistory()
    }),
  )
  const saveIfDirty = useStableCallback(async () => !isDirty || saveNow())

  return {
    ...openedTemplate,
    busy,
    /** Whether another template is loading. Changes made until it opens would be lost. */
    isOpening: isBusy('open'),
    error,
    confirmDiscard: (go: () => void) => unsaved.confirmDiscard(go),
    edit: editTemplate,
    editSections: (change: (sections: readonly SiteSection[]) => readonly SiteSection[]) =>
      editTemplate((now) => ({
        ...now,
        layouts: { ...now.layouts, [layout]: [...change(now.layouts[layout] ?? [])] },
      })),
    showLayout: (next: string) => setOpenedTemplate((now) => ({ ...now, layout: next })),
    replaceBase(base: string) {
      editTemplate((now) => ({ ...now, base, layouts: newSiteTemplate(base).layouts }))
      setOpenedTemplate((now) => ({ ...now, layout: 'home' }))
    },
    begin: () => unsaved.confirmDiscard(() => setOpenedTemplate(createEmptySiteTemplate)),
    open(key: string, earlier?: number) {
      const loadTemplateIntoEditor = async () => {
        const stored = await loadSiteTemplate(key, earlier)
        const isEarlier = earlier !== undefined
        setOpenedTemplate((now) => ({
          ...stored,
          // The next save has to send the latest revision number, not that of the earlier version.
          ...(isEarlier && { revision: now.revision }),
          layout: 'home',
          isDirty: isEarlier,
        }))
        if (isEarlier) toast('Earlier layout loaded. Save to create a new revision.')
      }
      unsaved.confirmDiscard(() => void run('open', loadTemplateIntoEditor))
    },
    save() {
      if (isBusy('open')) return
      // A save that has to wait is only needed if there are still unsaved changes when it starts.
      const hasToWait = busy || saveQueue.getPendingSaves() !== null
      void saveQueue.enqueue(hasToWait ? saveIfDirty : saveNow)
    },
    addGraphics: (files: readonly File[]) =>
      void run('graphics', async () => {
        checkGraphicFiles(files)
        const added = await Promise.all(files.map(createAssetEntry))
        editTemplate((now) => ({ ...now, assets: { ...now.assets, ...Object.fromEntries(added) } }))
      }),
  }
}
