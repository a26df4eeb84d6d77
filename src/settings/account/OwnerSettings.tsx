/*
 * Holds the owner's settings form together across its tabs. All tabs edit one set of form values
 * through the same actions, so unsaved edits in one tab are still there after visiting another,
 * and a single footer saves or discards them. Only the selected tab is mounted, which is why the
 * hooks for industry, topics, template names, images and imports run here and pass their results
 * down. Changes that bypass the form, such as enabling Confidential Mode, go directly to the
 * loaded record.
 */
import { useEffect, useEffectEvent } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { FormFooter, HintText, useVoiceSamplePlayer } from '../../kit/ui/index.ts'
import { AppearanceTab } from '../appearance/AppearanceTab.tsx'
import { useTemplateNameInput } from '../appearance/templates/useTemplateNameInput.ts'
import { getThemePreset } from '../appearance/theme/presets.ts'
import { useThemePreview } from '../appearance/theme/useThemePreview.ts'
import { useLogoAndBackgroundSettings } from '../appearance/useLogoAndBackgroundSettings.ts'
import { ChatImportCard } from '../chat-import/ChatImportCard.tsx'
import { useChatImport } from '../chat-import/useChatImport.ts'
import { IndustryExpertiseTab } from '../knowledge/IndustryExpertiseTab.tsx'
import { usePostponedPageReload } from '../knowledge/usePostponedPageReload.ts'
import { useIndustrySettings } from '../knowledge/useIndustrySettings.ts'
import { useTopicSelection } from '../knowledge/useTopicSelection.ts'
import { AiPersonaTab } from '../personas/AiPersonaTab.tsx'
import type { AccountSettingsPanelProps } from './AccountSettingsPanel.tsx'
import type { AccountRecord } from './accountRequests.ts'
import type { AccountSettings } from './accountSettings.ts'
import { ClientCapabilitiesCard } from './ClientCapabilitiesCard.tsx'
import type { SettingsTab } from './tabs.ts'
import { useAccountForm } from './useAccountForm.ts'
import { useSettingsFormActions } from './useSettingsFormActions.ts'

interface OwnerSettingsProps extends AccountSettingsPanelProps {
  record: AccountRecord
  /**
   * The saved settings. They are compared with the form's values to notice a newly picked theme
   * preset.
   */
  settings: AccountSettings
  changeRecord: (update: (record: AccountRecord) => AccountRecord) => void
  tab: SettingsTab
}

/**
 * Settings tabs for the account's owner. State that has to survive a change of tabs, such as a
 * running import, is kept here.
 */
export function OwnerSettings(props: OwnerSettingsProps) {
  const { record, changeRecord, tab, isOpen, onClose, onOpenMemory } = props
  const form = useAccountForm(props)
  const formActions = useSettingsFormActions(form)
  const voicePlayer = useVoiceSamplePlayer()
  const industrySettings = useIndustrySettings(form.values, formActions)
  const topicSelection = useTopicSelection(formActions)
  const templateName = useTemplateNameInput()
  const chatImport = useChatImport()
  // Each of these flags stands for something a page reload would lose: unsaved edits, a save under
  // way, a topic being entered or a template name being typed.
  const scheduleReload = usePostponedPageReload(
    form.dirty || form.saving || topicSelection.hasInput || templateName.isTyping,
  )
  // Both conditions are needed: the tab stays selected while the panel is closing, and the theme
  // preview must not count as shown by then.
  const isAppearanceShown = isOpen && tab === 'appearance'
  const images = useLogoAndBackgroundSettings({
    settings: form.values,
    formActions,
    changeRecord,
    onBrandSaved: props.onBrandSaved,
    isShown: isAppearanceShown,
  })
  useThemePreview(form.values, record.lists, isAppearanceShown)
  // The assistant gets the form's values, including edits that haven't been saved yet.
  usePanelAdapter({ filters: getSettingsForAssistant(form.values, tab) })

  // Stop the voice sample and pending requests as soon as the panel closes, because it stays
  // mounted until its closing animation has ended.
  const stopPendingWork = useEffectEvent(() => {
    voicePlayer.stop()
    industrySettings.ignorePendingResponses()
  })
  // The effect event reads the latest player and industry settings without being a dependency, so
  // this runs when `isOpen` changes and not after every render. It also runs on mount if the panel
  // starts closed.
  useEffect(() => {
    if (!isOpen) stopPendingWork()
  }, [isOpen])

  // A missing status counts as off, so the client tab then lists the video setting too.
  const isConfidential = record.confidential_mode?.enabled ?? false
  // `noValidate` turns off the browser's own checks, so the submit handler runs even if a field
  // breaks its HTML constraints. The footer's theme hint needs an unsaved preset: once the saved
  // settings hold the same preset, it disappears.
  return (
    <form onSubmit={form.submit} aria-label="System Settings" noValidate>
      {tab === 'persona' && (
        <AiPersonaTab
          settings={form.values}
          options={record.lists.custom_persona_options}
          formActions={formActions}
          voicePlayer={voicePlayer}
        />
      )}
      {tab === 'knowledge' && (
        <IndustryExpertiseTab
          settings={form.values}
          formActions={formActions}
          industrySettings={industrySettings}
          topicSelection={topicSelection}
          confidential={record.confidential_mode}
          canManageConfidential={record.can_manage_confidential}
          onConfidentialEnabled={(confidential_mode) => {
            // Only this field of the record is replaced. The form's values aren't touched, so
            // unsaved edits survive.
            changeRecord((current) => ({ ...current, confidential_mode }))
            scheduleReload()
          }}
          onOpenMemory={onOpenMemory}
        />
      )}
      {tab === 'appearance' && (
        <AppearanceTab
          settings={form.values}
          lists={record.lists}
          formActions={formActions}
          templateName={templateName}
          changeRecord={changeRecord}
          images={images}
        />
      )}
      {tab === 'import' && <ChatImportCard chatImport={chatImport} onGoToChat={onClose} />}
      {tab === 'clients' && (
        <ClientCapabilitiesCard
          access={form.values.client_tool_access}
          isConfidential={isConfidential}
          formActions={formActions}
        />
      )}
      <FormFooter
        form={form}
        saveLabel={form.saving ? 'Saving…' : 'Save Changes'}
        onCancel={() => {
          // Topic input and the template name are kept outside the form, so each needs its own
          // discard. Closing alone wouldn't reset them, because the component stays mounted during
          // the closing animation.
          form.discard()
          topicSelection.discardInput()
          templateName.discard()
          onClose()
        }}
      >
        <span className="qv-settings-saved" role="status">
          {form.isSaved && '✓ Saved'}
        </span>
        {!form.isSaved &&
          tab === 'appearance' &&
          form.values.theme_preset !== props.settings.theme_preset && (
            <HintText as="span" role="status">
              {getThemePreset(form.values.theme_preset).name} is now your starting point. Adjust any
              colors below, then save.
            </HintText>
          )}
      </FormFooter>
    </form>
  )
}

/** Returns settings that the assistant needs to know, but can't read from the fields. */
function getSettingsForAssistant(
  settings: AccountSettings,
  tab: SettingsTab,
): Record<string, unknown> {
  // Tabs other than these two report an empty object rather than leaving the previous tab's values
  // in place.
  if (tab === 'persona') return { persona: settings.persona }
  if (tab !== 'appearance') return {}
  return {
    theme: settings.theme_preset,
    interface_shape: settings.interface_shape,
    chrome_bars: settings.chrome_bars,
    assistant_avatar: settings.show_assistant_avatar,
    hide_top_logo: settings.hide_top_logo,
  }
}
