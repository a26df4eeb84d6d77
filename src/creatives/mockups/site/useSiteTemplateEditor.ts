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
interface OpenTemplate extends Pick<StoredTemplate, 'revision' | 'history'> {
  template: SiteTemplate
  /** Key of the page that is displayed. */
  layout: string
  isDirty: boolean
}

const createEmptySiteTemplate = (): OpenTemplate => ({
  template: newSiteTemplate(),
  revision: 0,
  history: [],
  layout: 'home',
  isDirty: false,
})

const DISCARD_QUESTION = 'Discard unsaved template changes?'

export type SiteTemplateEditorState = ReturnType<typeof useSiteTemplateEditor>

/** The open site template, with its unsaved changes and saved versions. */
export function useSiteTemplateEditor(isShown: boolean) {
  const [openedTemplate, setOpenedTemplate] = useState(createEmptySiteTemplate)
  const toast = useToast(6500)
  const { run, busy, isBusy, error } = useActionRunner()
  const { template, revision, layout, isDirty } = openedTemplate
  const unsaved = useUnsavedWorkTracker(isDirty && template, {
    question: DISCARD_QUESTION,
    delaysRefresh: () => isShown && isDirty,
  })

  const editTemplate = (change: (template: SiteTemplate) => SiteTemplate) =>
    setOpenedTemplate((now) => ({ ...now, template: change(now.template), isDirty: true }))

  const saveTemplate = () =>
    run('save', async () => {
      try {
        const saved = await unsaved.trackSave(() => saveSiteTemplate(template, revision))
        setOpenedTemplate((now) => ({
          ...now,
          revision: saved.revision,
          // If the user has made changes during the save, keep them as unsaved changes.
          ...(now.template === template && { template: saved.document, isDirty: false }),
        }))
        toast(saved.message)
        emitResourceChanged(['creatives'])
      } catch (failure) {
        if (isConflictError(failure)) await refreshTemplateHistory()
        throw failure
      }
      await refreshTemplateHistory()
    })
  const saveAfterRunningAction = useSaveAfterRunningAction({ busy, isDirty, save: saveTemplate })

  /**
   * Loads the list of the template's versions and the latest revision number. Someone else may have
   * saved a version, and the next save has to come after it.
   */
  async function refreshTemplateHistory() {
    const stored = await loadSiteTemplate(template.key).catch(() => null)
    if (stored)
      setOpenedTemplate((now) => ({ ...now, revision: stored.revision, history: stored.history }))
  }

  async function loadLatestVersion(key: string) {
    const { document, ...versions } = await loadSiteTemplate(key)
    setOpenedTemplate({ ...versions, template: document, layout: 'home', isDirty: false })
  }

  async function loadEarlierVersion(earlierRevision: number) {
    const { document, history } = await loadSiteTemplate(template.key, earlierRevision)
    // Keep the latest revision number, because the next save has to send it.
    setOpenedTemplate((now) => ({
      revision: now.revision,
      history,
      template: document,
      layout: 'home',
      isDirty: true,
    }))
    toast('Earlier layout loaded. Save to create a new revision.')
  }

  return {
    ...openedTemplate,
    busy,
    /** Whether another template is loading. Changes made until it opens would be lost. */
    isOpening: isBusy('open'),
    error,
    confirmDiscard: (onDiscard: () => void) => unsaved.confirmDiscard(onDiscard),
    startNewTemplate: () =>
      unsaved.confirmDiscard(() => setOpenedTemplate(createEmptySiteTemplate)),
    openTemplate: (key: string) =>
      unsaved.confirmDiscard(() => void run('open', () => loadLatestVersion(key))),
    openEarlierVersion: (earlierRevision: number) =>
      unsaved.confirmDiscard(() => void run('open', () => loadEarlierVersion(earlierRevision))),
    save() {
      // While another template is loading, the user has already discarded the displayed one.
      if (!isBusy('open')) saveAfterRunningAction()
    },

    editTemplate,
    editSections: (change: (sections: readonly SiteSection[]) => readonly SiteSection[]) =>
      editTemplate((now) => ({
        ...now,
        layouts: { ...now.layouts, [layout]: [...change(now.layouts[layout] ?? [])] },
      })),
    showLayout: (newLayout: string) => setOpenedTemplate((now) => ({ ...now, layout: newLayout })),
    replaceBase(base: string) {
      editTemplate((now) => ({ ...now, base, layouts: newSiteTemplate(base).layouts }))
      setOpenedTemplate((now) => ({ ...now, layout: 'home' }))
    },
    addGraphics: (files: readonly File[]) =>
      void run('graphics', async () => {
        checkGraphicFiles(files)
        const added = await Promise.all(files.map(createAssetEntry))
        editTemplate((now) => ({ ...now, assets: { ...now.assets, ...Object.fromEntries(added) } }))
      }),
  }
}

interface SaveOptions {
  /** Whether an action is running, which may also be a save. */
  busy: boolean
  isDirty: boolean
  save: () => Promise<boolean>
}

/**
 * Returns a function that saves the template. If another action is running, the save starts after
 * it, and only if there are still unsaved changes then.
 */
function useSaveAfterRunningAction({ busy, isDirty, save }: SaveOptions): () => void {
  const isActionRunning = useStableCallback(() => busy)
  const saveNow = useStableCallback(save)
  const saveIfDirty = useStableCallback(async () => !isDirty || saveNow())
  const [saveQueue] = useState(() => createSaveQueue(isActionRunning))
  useEffect(() => {
    if (!busy) saveQueue.resume()
  }, [busy, saveQueue])
  return () => {
    const hasToWait = busy || saveQueue.getPendingSaves() !== null
    void saveQueue.enqueue(hasToWait ? saveIfDirty : saveNow)
  }
}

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
