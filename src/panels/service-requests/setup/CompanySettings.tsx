import type { OwnHost, SectionFocus } from '../../../kit/panels/index.ts'
import { Notice, RecordOrStatus } from '../../../kit/ui/index.ts'
import { useServiceRequestSettings } from '../useServiceRequestSettings.ts'
import { ServiceRequestSetupSections } from './ServiceRequestSetupSections.tsx'
import './setup.css'

export interface CompanySettingsProps {
  host: OwnHost
  /** Determines the visible section. Defaults to "reception". */
  focus: SectionFocus | null
  /** Called after each saved change. */
  onSaved?: () => void
}

/** One section of the company-wide settings, for the Workflows panel. */
export default function CompanySettings({ host, focus, onSaved }: CompanySettingsProps) {
  const settings = useServiceRequestSettings({ onSaved })
  return (
    <section className="qv-workflow-settings-editor" aria-label="Company workflow settings">
      <RecordOrStatus loadState={settings.load}>
        {() => (
          <>
            {settings.warning && (
              <Notice tone="warning" onRetry={() => void settings.refreshOrWarn()}>
                {settings.warning}
              </Notice>
            )}
            <ServiceRequestSetupSections
              settings={settings}
              host={host}
              focus={focus}
              visibleSection={focus?.section ?? 'reception'}
            />
          </>
        )}
      </RecordOrStatus>
    </section>
  )
}
