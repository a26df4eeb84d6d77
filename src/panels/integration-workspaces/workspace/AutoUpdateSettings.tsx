import type { ReactNode } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxGroupField,
  CheckboxField,
  ActionError,
  Section,
  SelectField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import type { ViewOption } from './views.ts'
import type { UpdateSettings as Settings } from './records.ts'

const MAX_VIEWS = 10

/** Texts of the settings for automatic updates. They differ between the external services. */
export interface SettingsTexts {
  title: string
  enabled: string
  schedule: string
  /** Labels of the three schedules: twice a day, in the morning, and manual. */
  schedules: readonly [string, string, string]
  retention: string
  about: string
}

export const DEFAULT_TEXTS: Omit<SettingsTexts, 'about'> = {
  title: 'Workspace settings',
  enabled: 'Keep my saved workspace updated',
  schedule: 'Update schedule',
  schedules: ['Morning & afternoon', 'Morning only', 'Manual refresh only'],
  retention: 'Keep change summaries',
}

interface UpdateSettingsProps {
  settings: Settings
  texts: SettingsTexts
  /**
   * Saved views that can be updated automatically. The user selects some of them. If this isn't
   * set, the form doesn't offer this choice.
   */
  views?: readonly ViewOption[]
  save: (settings: Settings) => Promise<unknown>
  onClose: () => void
  /** Called after the settings were saved. By default, `onClose` is called instead. */
  onSaved?: () => void
  /** "Back" asks before it discards unsaved changes. "Cancel" discards them immediately. */
  closeButton?: 'back' | 'cancel'
  actions?: ReactNode
}

/** Lets the user choose which saved views are updated automatically, and when. */
export function AutoUpdateSettings(props: UpdateSettingsProps) {
  const { settings, texts, views, save, onClose, closeButton = 'back', actions } = props
  const { onSaved = onClose } = props
  const isBackButton = closeButton === 'back'
  const form = useForm(
    settings,
    async (values) => {
      await save(values)
      return values
    },
    { onSaved },
  )
  const { scopes: selectedViewIds } = form.values
  const availableViews = views ?? []
  // List selected views that no longer exist, so that they can be deselected.
  const missingViewIds = selectedViewIds.filter(
    (viewId) => !availableViews.some(({ id }) => id === viewId),
  )
  const allViews = [...availableViews, ...missingViewIds.map((id) => ({ id, label: id }))]
  return (
    <form className="qv-workspace-settings" aria-label={texts.title} onSubmit={form.submit}>
      <header>
        <h3>{texts.title}</h3>
        <Button
          tone="quiet"
          size="small"
          data-qv-way-back={isBackButton ? '' : undefined}
          disabled={form.saving && !isBackButton}
          onClick={() => {
            if (isBackButton) return form.confirmDiscard(onClose)
            form.discard()
            onClose()
          }}
        >
          {isBackButton ? 'Back' : 'Cancel'}
        </Button>
      </header>
      <CheckboxField label={texts.enabled} {...form.field('enabled')} />
      <SelectField
        label={texts.schedule}
        {...form.field('schedule')}
        options={[
          { value: 'twice_daily', label: texts.schedules[0] },
          { value: 'morning', label: texts.schedules[1] },
          { value: 'manual', label: texts.schedules[2] },
        ]}
      />
      <SelectField
        label={texts.retention}
        {...form.field('retention_days')}
        options={[
          { value: 7, label: '7 days' },
          { value: 14, label: '14 days' },
        ]}
      />
      {views && (
        <CheckboxGroupField
          label="Views to update"
          {...form.field('scopes')}
          options={allViews.map(({ id, label }) => ({
            value: id,
            label,
            disabled: selectedViewIds.length >= MAX_VIEWS && !selectedViewIds.includes(id),
          }))}
        />
      )}
      <ActionError>{form.error}</ActionError>
      <Toolbar>
        <Button
          type="submit"
          tone="primary"
          busy={form.saving}
          disabled={Boolean(views) && selectedViewIds.length === 0}
        >
          Save settings
        </Button>
        {actions}
      </Toolbar>
      {texts.about && <Section title="About saved updates">{texts.about}</Section>}
    </form>
  )
}
