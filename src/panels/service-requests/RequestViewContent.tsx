import type { OwnHost } from '../../kit/panels/index.ts'
import { lazySection } from '../../kit/ui/index.ts'
import { UnknownCallList } from './calls/UnknownCallList.tsx'
import type { UnknownCalls } from './calls/useUnknownCalls.ts'
import { ServiceRequestsHelp } from './home/ServiceRequestsHelp.tsx'
import { ServiceRequestsHome } from './home/ServiceRequestsHome.tsx'
import { ServiceRequestList } from './inbox/ServiceRequestList.tsx'
import type { ServiceRequestInbox } from './inbox/useServiceRequestInbox.ts'
import type { RequestFilters } from './requests.ts'
import type { ServiceRequestNavigation } from './useServiceRequestNavigation.ts'
import type { Settings } from './useServiceRequestSettings.ts'

const SettingsTab = lazySection(() => import('./setup/SettingsTab.tsx'), { shape: 'text' })

interface RequestViewContentProps {
  host: OwnHost<'service_requests'>
  navigation: ServiceRequestNavigation
  filters: RequestFilters
  onFiltersChange: (filters: RequestFilters) => void
  inbox: ServiceRequestInbox
  unknownCalls: UnknownCalls
  settings: Settings
}

/** Shows the content of the selected tab. */
export function RequestViewContent(props: RequestViewContentProps) {
  const { host, navigation, filters, onFiltersChange, inbox, unknownCalls, settings } = props
  const { view } = navigation
  switch (view) {
    case 'home':
      return (
        <ServiceRequestsHome
          requestList={inbox.list}
          unknownCallList={unknownCalls.load}
          settings={settings}
          host={host}
          onShowView={(nextView) => {
            onFiltersChange({ ...filters, status: 'all' })
            navigation.openView(nextView)
          }}
          onSection={navigation.openSettingsSection}
        />
      )
    case 'unknown_callers':
      return (
        <UnknownCallList
          load={unknownCalls.load}
          filters={filters}
          onClearSearch={() => onFiltersChange({ ...filters, search: '' })}
          onOpen={navigation.openCall}
        />
      )
    case 'settings':
      return <SettingsTab host={host} focus={navigation.settingsFocus} />
    case 'help':
      return <ServiceRequestsHelp />
    // The views with a list of requests, such as "unread".
    default: {
      const isFiltered = filters.search.trim() !== '' || filters.urgent
      const clearFilters = () => onFiltersChange({ ...filters, search: '', urgent: false })
      return (
        <ServiceRequestList
          key={view}
          view={view}
          list={inbox.list}
          renderedRequests={inbox.renderedRequests}
          alerts={settings.data?.reception_alerts}
          onRemoved={(id) => inbox.removeRequest(id, view)}
          onClearFilters={isFiltered ? clearFilters : null}
          onOpen={navigation.openServiceRequest}
          onClaim={async (alert) => {
            await settings.claimAlert(alert)
            void inbox.list.reload()
          }}
        />
      )
    }
  }
}
