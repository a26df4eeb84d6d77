import { useEffect, useMemo, useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { PanelHost } from '../../kit/panels/index.ts'
import {
  lazyDialog,
  lazyComponent,
  Notice,
  useElementWidth,
  PanelWorkspace,
} from '../../kit/ui/index.ts'
import { number, object, text } from '../../lib/read.ts'
import { hasChecklistContent, type Checklist } from '../checklist/createChecklistStore.ts'
import type { Dashboard } from '../dashboard/createDashboardStore.ts'
import { HomeContext, useDashboard } from '../useHome.ts'
import { DashboardOutline } from './DashboardOutline.tsx'
import { Greeting } from './Greeting.tsx'
import './start.css'

/**
 * Reads the preferences for the layout of the start page. They are read here because they are
 * needed before the dashboard's code has loaded.
 */
const readLayout = object({
  active_template_key: text,
  desktop_greeting: text,
  mobile_greeting: text,
  layout_columns: number,
  mobile_layout: text,
})

interface StartPageProps {
  dashboard: Dashboard
  checklist: Checklist
  host: PanelHost
  /** What a new conversation shows: the dashboard, or only buttons for common requests. */
  view: 'dashboard' | 'chat'
}

/** Below this width, the dashboard shows the modules and the layout for phones. */
const NARROW_WIDTH_PX = 760

const DashboardPage = lazyComponent(
  () => import('../dashboard/DashboardPage.tsx'),
  () => <DashboardOutline />,
  (retry) => (
    <Notice tone="error" onRetry={retry}>
      The dashboard could not be loaded.
    </Notice>
  ),
)
const ChecklistCard = lazyComponent(
  () => import('../checklist/ChecklistCard.tsx'),
  () => null,
)
const QuickPrompts = lazyComponent(
  () => import('./QuickPrompts.tsx'),
  () => null,
)
const ConfigureDialog = lazyDialog(() => import('../dashboard/configure/ConfigureDialog.tsx'))

/** Page that is displayed while a conversation has no messages. */
export function StartPage({ dashboard, checklist, host, view }: StartPageProps) {
  const { ref, width } = useElementWidth()
  const [isConfiguring, setConfiguring] = useState(false)
  const home = useMemo(
    () => ({ dashboard, host, configure: () => setConfiguring(true) }),
    [dashboard, host],
  )
  // Pass `home`, because the provider of its context is only rendered below.
  const { rawPreferences, hasLoaded } = useDashboard(
    ({ sections }) => ({ rawPreferences: sections?.preferences, hasLoaded: sections !== null }),
    home,
  )
  useEffect(() => {
    dashboard.retryIfFailed()
    checklist.reloadIfUnfinished()
    // Load the quick prompts in advance, because the next new conversation may show them.
    void QuickPrompts.load()
  }, [dashboard, checklist])

  const checklistState = useStore(checklist)
  const isNarrow = width < NARROW_WIDTH_PX
  const preferences = readLayout(rawPreferences)
  const isDashboard = view === 'dashboard'
  const content = isDashboard ? getDashboardContent(preferences) : 'quickPrompts'
  const hasModules = content === 'modules'
  const greetingSize = hasModules ? getGreetingSizeAboveModules(preferences, isNarrow) : 'full'
  const canShowChecklist = isDashboard && (hasModules || checklistState.isRequested)
  return (
    <HomeContext value={home}>
      <PanelWorkspace panel="dashboard" isOpen={isDashboard} className="qv-workspace-flow">
        <div
          ref={ref}
          className="qv-start"
          data-modules={hasModules || undefined}
          data-narrow={isNarrow || undefined}
          data-columns={preferences.layout_columns || undefined}
          data-fading={checklistState.ending === 'fading' || undefined}
        >
          {greetingSize && <Greeting size={greetingSize} canConfigure={content === 'none'} />}
          {canShowChecklist && hasChecklistContent(checklistState) && (
            <ChecklistCard
              checklist={checklist}
              isSlim={!hasModules || areModulesInRows(preferences, isNarrow)}
            />
          )}
          {content === 'quickPrompts' && <QuickPrompts canConfigure={isDashboard && hasLoaded} />}
          {hasModules && <DashboardPage isNarrow={isNarrow} />}
        </div>
        {isConfiguring && hasLoaded && <ConfigureDialog onClose={() => setConfiguring(false)} />}
      </PanelWorkspace>
    </HomeContext>
  )
}

type Layout = ReturnType<typeof readLayout>

/** Returns what the dashboard shows below the greeting. */
function getDashboardContent({ active_template_key: template }: Layout) {
  if (template === 'none') return 'none'
  return template === 'quick_actions' ? 'quickPrompts' : 'modules'
}

/** Returns null if the page has no greeting of its own. */
function getGreetingSizeAboveModules(layout: Layout, isNarrow: boolean) {
  const size = isNarrow ? layout.mobile_greeting : layout.desktop_greeting
  if (size !== 'compact') return 'full'
  // On wide screens, the dashboard's own bar contains the compact greeting.
  return isNarrow ? 'line' : null
}

/** Returns whether the modules are displayed below each other, in slim rows. */
const areModulesInRows = ({ layout_columns, mobile_layout }: Layout, isNarrow: boolean) =>
  layout_columns === 1 || (isNarrow && mobile_layout !== 'detailed')
