import { useConfirmLeave } from '../../kit/context/index.ts'
import { useStableCallback } from '../../kit/data/index.ts'
import type { OwnHost, PanelTargets, RequestView } from '../../kit/panels/index.ts'

type Target = PanelTargets['service_requests']

export type ServiceRequestNavigation = ReturnType<typeof useServiceRequestNavigation>

/** Returns what is open in the panel, and functions that open something else. */
export function useServiceRequestNavigation(host: OwnHost<'service_requests'>, target: Target) {
  // `changeTarget` updates these fields, so they always contain what is open now.
  const { initialTab, initialRequestId: requestId, initialCallId: callId, settingsFocus } = target
  const confirmLeave = useConfirmLeave()
  /**
   * Opens what `newTarget` contains, and closes any other request, call, and section of the settings.
   * The view stays the same unless `newTarget` has another one.
   */
  const open = (newTarget: Partial<Target> = {}) =>
    host.changeTarget({
      initialRequestId: null,
      initialCallId: null,
      settingsFocus: null,
      ...newTarget,
    })
  return {
    view: initialTab ?? 'home',
    requestId,
    callId,
    settingsFocus,

    // The user clicks these while a form may be open, so they ask about unsaved input first.
    openView: (view: RequestView) => confirmLeave(() => open({ initialTab: view })),
    openServiceRequest: (id: number) => confirmLeave(() => open({ initialRequestId: id })),
    returnToView: (onReturned: () => void) =>
      confirmLeave(() => {
        open()
        onReturned()
      }),

    openCall: (id: number) => open({ initialCallId: id }),
    openSettingsSection: (section: string) =>
      open({
        initialTab: 'settings',
        // The new revision opens the section again, even if it was the last one to be opened.
        settingsFocus: { section, revision: Date.now() },
      }),

    // These callbacks are stable, so that they know what is open when a response arrives.
    closeRequestIfStillOpen: useStableCallback((id: number) => {
      if (id === requestId) open()
    }),
    closeCallIfStillOpen: useStableCallback((id: number) => {
      if (id === callId) open()
    }),
  }
}
