import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  Button,
  DialogFooter,
  HeaderNote,
  ModalDialog,
  Notice,
  ActionError,
} from '../../../kit/ui/index.ts'
import { DashboardLayoutFields } from './DashboardLayoutFields.tsx'
import { DashboardModuleFields } from './DashboardModuleFields.tsx'
import { PinnedRoutinePicker } from './PinnedRoutinePicker.tsx'
import { DashboardPresets } from './DashboardPresets.tsx'
import { useConfigurationClosing } from './useConfigurationClosing.ts'
import { useDashboardConfiguration, type Configuration } from './useDashboardConfiguration.ts'
import './configure.css'

/**
 * Dialog for configuring the dashboard. Changes are saved automatically, and the start page behind
 * the dialog then shows them. "Save Dashboard" saves them immediately and closes the dialog when
 * that has worked. "Cancel" discards what hasn't been saved yet. Any other way of closing the dialog
 * saves it in the background.
 */
export default function ConfigureDialog({ onClose }: { onClose: () => void }) {
  const configuration = useDashboardConfiguration()
  const { preferences, preset, choices, isMinimalTemplate, isBusy } = configuration
  const { values } = choices
  const isStorageReady = preferences.storage_ready
  usePanelAdapter({
    view: 'dashboard:configuration',
    selected: {
      modules: values.modules.join(', '),
      mobile_modules: values.mobile_modules.join(', '),
      pinned_routines: values.pinned_routine_ids.join(', '),
    },
    filters: {
      columns: values.layout_columns,
      mobile_layout: values.mobile_layout,
      desktop_greeting: values.desktop_greeting,
      mobile_greeting: values.mobile_greeting,
      calendar_horizon: values.calendar_horizon_weeks,
      preset_name: preset?.name ?? '',
    },
  })

  const { closeAndSaveInBackground, saveAndClose } = useConfigurationClosing(configuration, onClose)
  const discardChangesAndClose = () => {
    choices.discard()
    onClose()
  }
  const restoreDashboardDefaults = async () => {
    if (await configuration.actions.restoreDefaults()) onClose()
  }
  const saveLabel = isMinimalTemplate ? 'Done' : 'Save Dashboard'
  return (
    <ModalDialog
      className="qv-configure"
      title="Configure Dashboard"
      note={
        <HeaderNote isShownOnPhone>
          Choose and arrange any eligible modules. Email, Calendar, and Today’s Focus are the
          recommended one-row start; tool permissions do not change.
        </HeaderNote>
      }
      backdropCloses
      onClose={closeAndSaveInBackground}
    >
      {/* Fields only get `aria-disabled` during a save, because a disabled element would lose the
          focus. */}
      <div className="qv-configure-choices" aria-busy={isBusy}>
        {!isStorageReady && (
          <Notice tone="warning">
            Install the Dashboard SQL before saving choices. Recommended defaults are still active.
          </Notice>
        )}
        <DashboardQuickTemplateButtons configuration={configuration} />
        <DashboardPresets configuration={configuration} />
        {!isMinimalTemplate && (
          <>
            <DashboardLayoutFields configuration={configuration} />
            <DashboardModuleFields configuration={configuration} />
            <PinnedRoutinePicker configuration={configuration} onClose={closeAndSaveInBackground} />
          </>
        )}
      </div>
      <DialogFooter>
        <ActionError>{configuration.error}</ActionError>
        <div>
          <Button
            tone="quiet"
            disabled={!isStorageReady || isBusy}
            onClick={() => void restoreDashboardDefaults()}
          >
            Use recommended defaults
          </Button>
        </div>
        {configuration.notice && <output>{configuration.notice}</output>}
        <Button tone="quiet" onClick={discardChangesAndClose}>
          Cancel
        </Button>
        <Button
          type="submit"
          tone="primary"
          disabled={!isStorageReady}
          busy={isBusy}
          onClick={saveAndClose}
        >
          {isBusy ? 'Saving…' : saveLabel}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}

interface SectionProps {
  configuration: Configuration
}

function DashboardQuickTemplateButtons({ configuration }: SectionProps) {
  const { preferences, actions } = configuration
  const { quick_templates: templates, active_template_key: activeKey } = preferences
  if (templates.length === 0) return null
  return (
    <section aria-label="Choose a Dashboard Quick Template">
      <h3>Choose a Dashboard Quick Template</h3>
      <div className="qv-configure-templates">
        {templates.map(({ key, label, description }) => (
          <button
            key={key}
            type="button"
            className="qv-shape-container"
            aria-pressed={key === activeKey}
            // A template replaces all choices, so it can't be applied until they are saved.
            aria-disabled={!actions.canStart || undefined}
            onClick={() => void actions.applyTemplate(key)}
          >
            <b>{label}</b>
            <span>{description}</span>
          </button>
        ))}
      </div>
    </section>
  )
}
