import { memo, useEffect, useMemo, useState } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { List } from '../../kit/ui/index.ts'
import { useHome } from '../useHome.ts'
import { BriefingCard } from './bar/BriefingCard.tsx'
import { DashboardToolbar } from './bar/DashboardToolbar.tsx'
import { AnnouncementList } from './bar/AnnouncementList.tsx'
import { BackgroundResearchCards } from './bar/BackgroundResearchCards.tsx'
import { DashboardModule } from './modules/DashboardModule.tsx'
import { SwipeableDashboardModules } from './SwipeableDashboardModules.tsx'
import { useDashboardSection } from './useDashboardSection.ts'
import { createDashboardViewStore, useViewStore, ViewContext } from './createDashboardViewStore.ts'
import { ShownModulesContext } from './shownModules.ts'

/**
 * The dashboard's content: running research, announcements, the briefing, and the modules that the
 * user has chosen.
 */
export function DashboardView({ isNarrow }: { isNarrow: boolean }) {
  const { dashboard } = useHome()
  const [viewStore] = useState(() => createDashboardViewStore(dashboard))
  useEffect(() => viewStore.calendarStore.subscribeToDashboard(), [viewStore])
  const preferences = useDashboardSection('preferences')
  const { selected_modules, mobile_selected_modules, layout_columns } = preferences
  const moduleNames = (isNarrow && mobile_selected_modules) || selected_modules
  const shownModules = useMemo(() => ({ names: moduleNames, isNarrow }), [moduleNames, isNarrow])
  const wideLayout = layout_columns === 1 ? 'rows' : 'grid'
  const narrowLayout = preferences.mobile_layout === 'detailed' ? 'pages' : 'rows'
  const layout = isNarrow ? narrowLayout : wideLayout
  return (
    <ViewContext value={viewStore}>
      <div className="qv-dashboard-view" data-layout={layout}>
        <BackgroundResearchCards />
        <AnnouncementList />
        <DashboardToolbar hasGreeting={!isNarrow && preferences.desktop_greeting === 'compact'} />
        <BriefingCard />
        {moduleNames.length === 0 && (
          <p className="qv-module-empty">No Dashboard modules are currently available.</p>
        )}
        {/* Some modules leave out what another displayed module already shows. */}
        <ShownModulesContext value={shownModules}>
          <Modules names={moduleNames} layout={layout} columns={layout_columns === 3 ? 3 : 2} />
        </ShownModulesContext>
        <DashboardAssistantContext />
      </div>
    </ViewContext>
  )
}

interface ModulesProps {
  names: readonly string[]
  layout: 'rows' | 'pages' | 'grid'
  columns: number
}

const Modules = memo(function Modules({ names, layout, columns }: ModulesProps) {
  if (names.length === 0) return null
  if (layout === 'pages') return <SwipeableDashboardModules moduleNames={names} />
  if (layout === 'grid')
    return (
      <div className="qv-modules" data-columns={columns}>
        {names.map((name) => (
          <DashboardModule key={name} name={name} variant="Card" />
        ))}
      </div>
    )
  return (
    <List className="qv-module-rows qv-shape-container">
      {names.map((name) => (
        <DashboardModule key={name} name={name} variant="Row" />
      ))}
    </List>
  )
})

/**
 * Tells the assistant what is displayed. This is a separate component, so that its updates don't
 * re-render the modules.
 */
function DashboardAssistantContext() {
  const viewStore = useViewStore()
  const { page, calendarTab } = useStore(viewStore)
  const source = useStore(viewStore.calendarStore, (state) => state.selectedSource?.key)
  usePanelAdapter({
    view: `dashboard:${calendarTab}`,
    filters: { page },
    selected: { calendar_source: source },
  })
  return null
}
