import type { LoadedRecord } from '../../kit/data/index.ts'
import { RecordOrStatus } from '../../kit/ui/index.ts'
import { UnknownCallDetail } from './calls/UnknownCallDetail.tsx'
import type { UnknownCalls } from './calls/useUnknownCalls.ts'
import type { ServiceRequestInbox } from './inbox/useServiceRequestInbox.ts'
import { RequestDetail } from './request/RequestDetail.tsx'
import type { ServiceRequest } from './requests.ts'
import { mapAlertsByRequestId } from './settings.ts'
import type { ServiceRequestNavigation } from './useServiceRequestNavigation.ts'
import type { Settings } from './useServiceRequestSettings.ts'

interface OpenedRequestOrCallProps {
  navigation: ServiceRequestNavigation
  requestLoad: LoadedRecord<ServiceRequest>
  inbox: ServiceRequestInbox
  unknownCalls: UnknownCalls
  settings: Settings
}

/** Shows the request or call that the user has opened, and updates its list after changes. */
export function OpenedRequestOrCall(props: OpenedRequestOrCallProps) {
  const { navigation, requestLoad, inbox, unknownCalls, settings } = props
  const { openedCall } = unknownCalls
  const alerts = settings.data?.reception_alerts
  if (navigation.requestId !== null)
    return (
      <RecordOrStatus loadState={requestLoad}>
        {(request) => (
          <RequestDetail
            key={request.id}
            request={request}
            requestLoad={requestLoad}
            alert={mapAlertsByRequestId(alerts).get(request.id) ?? request.reception}
            onClaim={settings.claimAlert}
            onRead={() => inbox.markRequestAsRead(request.id)}
            onChanged={() => void inbox.list.reload()}
            onArchived={() => {
              inbox.removeRequest(request.id, navigation.view)
              navigation.closeRequestIfStillOpen(request.id)
            }}
          />
        )}
      </RecordOrStatus>
    )
  if (!openedCall) return null
  return (
    <UnknownCallDetail
      key={openedCall.id}
      call={openedCall}
      alert={alerts?.find(({ call_reference: id }) => id && id === openedCall.vapi_call_id) ?? null}
      onClaim={settings.claimAlert}
      onRecordingRefreshed={(url) => unknownCalls.replaceRecording(openedCall.id, url)}
      onRemoved={() => {
        navigation.closeCallIfStillOpen(openedCall.id)
        unknownCalls.removeCall(openedCall.id)
      }}
    />
  )
}
