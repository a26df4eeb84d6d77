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
  type SiteTemplate,
  type StoredTemplate,
} from './template.ts'
import { useSaveAfterRunningAction } from './useSaveAfterRunningAction.ts'

/**
 * The site template that is open in the editor. If it is an earlier version, saving it creates a
 * new version after the latest one.
 */
interface OpenTemplate {
  template: SiteTemplate
  /** Key of the displayed page in `template.layouts`, such as "home". */
  pageKey: string
  /**
   * The latest saved revision, even while an earlier one is displayed. The next save has to send it.
   * 0 for a template that was never saved.
   */
  latestRevision: number
  /** All saved versions. */
  history: StoredTemplate['history']
  isDirty: boolean
}

const createUnsavedTemplate = (): OpenTemplate => ({
  template: newSiteTemplate(),
  pageKey: 'home',
  latestRevision: 0,
  history: [],
  isDirty: false,
})

const DISCARD_QUESTION = 'Discard unsaved template changes?'

export type SiteTemplateEditorState = ReturnType<typeof useSiteTemplateEditor>

/** The open site template, with its unsaved changes and saved versions. */
export function useSiteTemplateEditor(isShown: boolean) {
  const [openedTemplate, setOpenedTemplate] = useState(createUnsavedTemplate)
  const toast = useToast(6500)
  const { run, busy, isBusy, error } = useActionRunner()
  const { template, latestRevision, isDirty } = openedTemplate
  const unsaved = useUnsavedWorkTracker(isDirty && template, {
    question: DISCARD_QUESTION,
    delaysRefresh: () => isShown && isDirty,
  })

  const editTemplate = (change: (template: SiteTemplate) => SiteTemplate) =>
    setOpenedTemplate((now) => ({ ...now, template: change(now.template), isDirty: true }))

  const saveTemplate = () =>
    run('save', async () => {
      try {
        const saved = await unsaved.trackSave(() => saveSiteTemplate(template, latestRevision))
        setOpenedTemplate((now) => ({
          ...now,
          latestRevision: saved.revision,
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
      setOpenedTemplate((now) => ({
        ...now,
        latestRevision: stored.revision,
        history: stored.history,
      }))
  }

  async function loadLatestVersion(key: string) {
    const { document, revision, history } = await loadSiteTemplate(key)
    setOpenedTemplate({
      template: document,
      pageKey: 'home',
      latestRevision: revision,
      history,
      isDirty: false,
    })
  }

  async function loadEarlierVersion(earlierRevision: number) {
    const { document, history } = await loadSiteTemplate(template.key, earlierRevision)
    setOpenedTemplate((now) => ({
      ...now,
      template: document,
      pageKey: 'home',
      history,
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
    showPage: (newPageKey: string) => setOpenedTemplate((now) => ({ ...now, pageKey: newPageKey })),
    replaceBase: (base: string) =>
      setOpenedTemplate((now) => ({
        ...now,
        template: { ...now.template, base, layouts: newSiteTemplate(base).layouts },
        pageKey: 'home',
        isDirty: true,
      })),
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
