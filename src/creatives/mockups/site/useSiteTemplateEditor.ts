import { useState } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useActionRunner, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { isConflictError } from '../../../lib/http.ts'
import { newSiteTemplate } from './newSiteTemplate.ts'
import { checkGraphicFiles, createAssetEntry } from './graphics.ts'
import {
  loadSiteTemplate,
  saveSiteTemplate,
  type SiteSection,
  type SiteTemplate,
  type StoredTemplate,
} from './template.ts'
import { useSaveAfterRunningAction } from './useSaveAfterRunningAction.ts'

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

const createUnsavedTemplate = (): OpenTemplate => ({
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
  const [openedTemplate, setOpenedTemplate] = useState(createUnsavedTemplate)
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
    startNewTemplate: () => unsaved.confirmDiscard(() => setOpenedTemplate(createUnsavedTemplate)),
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
      editTemplate((current) => ({
        ...current,
        layouts: { ...current.layouts, [layout]: [...change(current.layouts[layout] ?? [])] },
      })),
    showLayout: (newLayout: string) => setOpenedTemplate((now) => ({ ...now, layout: newLayout })),
    replaceBase(base: string) {
      editTemplate((current) => ({ ...current, base, layouts: newSiteTemplate(base).layouts }))
      setOpenedTemplate((now) => ({ ...now, layout: 'home' }))
    },
    addGraphics: (files: readonly File[]) =>
      void run('graphics', async () => {
        checkGraphicFiles(files)
        const added = await Promise.all(files.map(createAssetEntry))
        editTemplate((current) => ({
          ...current,
          assets: { ...current.assets, ...Object.fromEntries(added) },
        }))
      }),
  }
}
