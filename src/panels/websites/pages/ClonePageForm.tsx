import { useEffect, useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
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
import { RequestError } from '../../../lib/http.ts'
import { clonePage, NEW_CLONE, splitLocations, type SiteMenu, type SitePage } from './pages.ts'
import { PageStatusAndMenuFields } from './PageStatusAndMenuFields.tsx'

export interface ChosenPage {
  page: SitePage
  /** Incremented each time the user chooses a page to copy, which opens the form. */
  request: number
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

const INCOMPLETE = 'Choose a source page and at least one target location.'

/** Copies a page and rewrites each copy for another location. */
export function ClonePageForm({ site, menus, pages, chosenPage, onCloned }: ClonePageProps) {
  /** A question that the service asks before it copies a page. */
  const [pendingQuestion, setPendingQuestion] = useState<{
    question: string
    pageId: number | undefined
  } | null>(null)
  /**
   * Whether the user has agreed to this question. Set by the clicked button before the form
   * submits, because the save function only gets the form's values.
   */
  const allowFreshPage = useRef(false)
  /**
   * Whether the copies were created. The button then stays disabled until the user changes the
   * form, so that another click can't create the same copies again.
   */
  const [isDone, setDone] = useState(false)
  const form = useForm(
    NEW_CLONE,
    async (clone) => {
      const answer = await clonePage(site.id, clone, allowFreshPage.current)
      if ('question' in answer) {
        setPendingQuestion({ question: answer.question, pageId: clone.source?.id })
        // The service has asked a question instead of copying the page. Throw an "aborted" error,
        // so that the input still counts as unsaved, but no error message is shown.
        throw new RequestError(answer.question, 'aborted')
      }
      setPendingQuestion(null)
      setDone(true)
      await onCloned(answer.message)
      return clone
    },
    {
      checks: {
        source: (source) => !source && INCOMPLETE,
        locations: (locations, clone) =>
          clone.source !== null && splitLocations(locations).length === 0 && INCOMPLETE,
      },
    },
  )
  const { source } = form.values
  const question =
    pendingQuestion && pendingQuestion.pageId === source?.id ? pendingQuestion.question : null
  usePanelAdapter({
    ...(question && { view: 'website:pages:confirmation' }),
    dirty: question !== null || form.saving,
  })

  const { change } = form
  useEffect(() => {
    if (chosenPage) change({ source: chosenPage.page })
  }, [chosenPage, change])

  const submitPageClone = async (isFreshPageAllowed: boolean) => {
    // Ignore clicks during a save. Otherwise, the form would submit again right after it, with
    // newer input.
    if (form.saving) return
    allowFreshPage.current = isFreshPageAllowed
    await form.submit()
  }
  const choices = !source || pages.some(({ id }) => id === source.id) ? pages : [source, ...pages]
  return (
    <form
      aria-label="Clone and localize"
      noValidate
      onKeyDownCapture={preventSubmitOnEnter}
      onSubmit={(event) => {
        event.preventDefault()
        void submitPageClone(false)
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
        <PageStatusAndMenuFields form={form} menus={menus} fieldNamePrefix="cloneForm" />
        <ActionError>{form.error}</ActionError>
        {question ? (
          <Notice tone="warning">
            <p className="qv-site-question">{question}</p>
            <Toolbar>
              <Button
                tone="primary"
                busy={form.saving}
                disabled={!site.can_work}
                onClick={() => void submitPageClone(true)}
              >
                Create fresh standard-editor pages
              </Button>
              <Button autoFocus disabled={form.saving} onClick={() => setPendingQuestion(null)}>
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
