/*
 * Lets the user edit when saved views are updated, how long change summaries are kept and, if
 * there is a choice, which views are included. Input stays in the form until it is submitted, and
 * `save` then receives all values together. After that the form closes, unless the parent passes
 * its own `onSaved`. The texts come from the parent, which can start from the defaults here and
 * has to add `about`.
 */
import type { ReactNode } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxesField,
  CheckboxField,
  Refusal,
  Section,
  SelectField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import type { SavedView } from './description.ts'
import type { UpdateSettings as Settings } from './records.ts'

/**
 * At this limit the unselected checkboxes are disabled, while selected ones can still be cleared.
 * If the settings already contain more views, all of them stay selected until the user clears
 * some.
 */
const MAX_VIEWS = 10

/** Texts of the settings, which differ between workspaces. */
export interface SettingsWords {
  title: string
  enabled: string
  schedule: string
  /** Labels for twice a day, in the morning and manually. */
  schedules: readonly [string, string, string]
  retention: string
  about: string
}

export const DEFAULT_WORDS: Omit<SettingsWords, 'about'> = {
  title: 'Workspace settings',
  enabled: 'Keep my saved workspace updated',
  schedule: 'Update schedule',
  schedules: ['Morning & afternoon', 'Morning only', 'Manual refresh only'],
  retention: 'Keep change summaries',
}

interface UpdateSettingsProps {
  settings: Settings
  words: SettingsWords
  /** Views that can be updated automatically. Not set if there is nothing to choose. */
  views?: readonly SavedView[]
  save: (settings: Settings) => Promise<unknown>
  onClose: () => void
  /** Called after saving if the settings stay open. By default, they close. */
  onSaved?: () => void
  closeLabel?: string
  actions?: ReactNode
}

/** Settings for which saved views are updated automatically, and when. */
export function UpdateSettings(props: UpdateSettingsProps) {
  const { settings, words, views, save, onClose, closeLabel = 'Back', actions } = props
  const { onSaved = onClose } = props
  // The label also decides how the button behaves. "Back" goes through `confirmDiscard` and stays
  // enabled while saving. Any other label discards the input directly and is disabled during a
  // save.
  const isWayBack = closeLabel === 'Back'
  const form = useForm(
    settings,
    async (typed) => {
      // The result of `save` can be anything, so it is ignored and the typed values are returned
      // instead. If saving fails, the rejection reaches the form and the return is skipped.
      await save(typed)
      return typed
    },
    { onSaved },
  )
  const { scopes } = form.values
  const known = views ?? []
  // List selected views that no longer exist, so that they can be deselected.
  const lost = scopes.filter((scope) => !known.some((view) => view.scope === scope))
  // A lost view has no label, so its scope is shown instead. With the known views A and B and the
  // selected scopes B and X, the options are A, B and X. X counts towards the limit until it is
  // deselected.
  const all = [...known, ...lost.map((scope) => ({ scope, label: scope }))]
  return (
    <form className="qv-workspace-settings" aria-label={words.title} onSubmit={form.submit}>
      <header>
        <h3>{words.title}</h3>
        <Button
          tone="quiet"
          size="small"
          data-qv-way-back={isWayBack ? '' : undefined}
          disabled={form.saving && !isWayBack}
          onClick={() => {
            if (isWayBack) return form.confirmDiscard(onClose)
            form.discard()
            onClose()
          }}
        >
          {closeLabel}
        </Button>
      </header>
      <CheckboxField label={words.enabled} {...form.field('enabled')} />
      <SelectField
        label={words.schedule}
        {...form.field('schedule')}
        options={[
          { value: 'twice_daily', label: words.schedules[0] },
          { value: 'morning', label: words.schedules[1] },
          { value: 'manual', label: words.schedules[2] },
        ]}
      />
      <SelectField
        label={words.retention}
        {...form.field('retention_days')}
        options={[
          { value: 7, label: '7 days' },
          { value: 14, label: '14 days' },
        ]}
      />
      {views && (
        <CheckboxesField
          label="Views to update"
          {...form.field('scopes')}
          options={all.map(({ scope, label }) => ({
            value: scope,
            label,
            disabled: scopes.length >= MAX_VIEWS && !scopes.includes(scope),
          }))}
        />
      )}
      <Refusal>{form.error}</Refusal>
      <Toolbar>
        <Button
          type="submit"
          tone="primary"
          busy={form.saving}
          disabled={Boolean(views) && scopes.length === 0}
        >
          Save settings
        </Button>
        {actions}
      </Toolbar>
      {words.about && <Section title="About saved updates">{words.about}</Section>}
    </form>
  )
}
