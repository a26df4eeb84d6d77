import { useEffect } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { WordPressSite } from '../../../kit/panels/index.ts'
import {
  Button,
  FieldGrid,
  HintText,
  preventSubmitOnEnter,
  Notice,
  ActionError,
  SelectField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import type { SiteMenu, SitePage } from './pages.ts'
import { PageStatusAndMenuFields } from './PageStatusAndMenuFields.tsx'
import { useClonePageForm } from './useClonePageForm.ts'

export interface ChosenPage {
  page: SitePage
  /** Incremented each time the user chooses a page to copy, which opens the form. */
  openSignal: number
}

interface ClonePageProps {
  site: WordPressSite
  menus: readonly SiteMenu[]
  /** The pages that are currently listed. */
  pages: readonly SitePage[]
  /** The page that the user has chosen in the list. */
  chosenPage: ChosenPage | null
  onCloned: (message: string) => unknown
}

/** Copies a page and rewrites each copy for another location. */
export function ClonePageForm({ site, menus, pages, chosenPage, onCloned }: ClonePageProps) {
  // `question` is set if the layout of the page can't be copied. It asks whether to create the copies
  // with the standard layout instead.
  const { form, question, dismissQuestion, isDone, submit } = useClonePageForm(site.id, onCloned)
  const { source } = form.values
  usePanelAdapter({
    ...(question && { view: 'website:pages:confirmation' }),
    dirty: question !== null || form.saving,
  })

  const { change } = form
  useEffect(() => {
    if (chosenPage) change({ source: chosenPage.page })
  }, [chosenPage, change])

  const choices = !source || pages.some(({ id }) => id === source.id) ? pages : [source, ...pages]
  return (
    <form
      aria-label="Clone and localize"
      noValidate
      onKeyDownCapture={preventSubmitOnEnter}
      onSubmit={(event) => {
        event.preventDefault()
        void submit({ allowsStandardLayout: false })
      }}
    >
      <FieldGrid>
        <HintText>Pick a page below to prefill the clone tool. No page ID required.</HintText>
        <SelectField
          label="Source page"
          value={source?.id ?? null}
          error={form.errors.source}
          assistantFieldName="cloneForm.source_page_id"
          options={[
            { value: null, label: 'Choose a page to clone' },
            ...choices.map((page) => ({
              value: page.id,
              label: `${page.title || 'Untitled page'} /${page.slug} (${page.status})`,
            })),
          ]}
          onChange={(id) => change({ source: choices.find((page) => page.id === id) ?? null })}
        />
        <TextField
          label="Target locations, comma separated"
          placeholder="Springfield, Decatur, Peoria"
          {...form.field('locations')}
          // Make the field read-only during a save. The next save would send added locations
          // together with the current ones, which would then be copied twice.
          readOnly={form.saving}
          assistantFieldName="cloneForm.locations"
        />
        <PageStatusAndMenuFields form={form} menus={menus} statusFieldName="cloneForm.status" />
        <ActionError>{form.error}</ActionError>
        {question ? (
          <Notice tone="warning">
            <p className="qv-site-question">{question}</p>
            <Toolbar>
              <Button
                tone="primary"
                busy={form.saving}
                disabled={!site.can_work}
                onClick={() => void submit({ allowsStandardLayout: true })}
              >
                Create fresh standard-editor pages
              </Button>
              <Button autoFocus disabled={form.saving} onClick={dismissQuestion}>
                Cancel
              </Button>
            </Toolbar>
          </Notice>
        ) : (
          <Button
            type="submit"
            tone="primary"
            busy={form.saving}
            disabled={!site.can_work || (isDone && !form.dirty)}
          >
            Clone and localize
          </Button>
        )}
      </FieldGrid>
    </form>
  )
}
