import { device } from './device/native.ts'
import { getAppPageUrl, parsePositiveId } from './links/deepLinks.ts'
import { openDeepLink } from './links/openDeepLink.ts'
import { loadAppPage } from './page.ts'
import { mobileFetch } from './requests/mobileFetch.ts'
import { getDeviceId } from './session/identity.ts'
import { appVersion } from './settings.ts'

const { push } = device

/**
 * Listens for push tokens and for taps on notifications. Call this early during the start, because
 * a tap may have launched the app.
 */
export async function registerPushListeners(): Promise<void> {
  await push.onToken((token) => void registerPushToken(token).catch(() => {}))
  await push.onFailure((error) => console.error('Push registration failed', error))
  await push.onTap((data) => void openNotification(data))
}

export const canAskForPermission = (permissionState: string) => permissionState.startsWith('prompt')

export async function enablePush(): Promise<void> {
  let permission = await push.permission()
  if (canAskForPermission(permission)) permission = await push.askPermission()
  if (permission === 'granted') await push.register()
}

/**
 * Requests the current push token. This happens on every start, so that the service always knows
 * it.
 */
export async function registerForPushIfAllowed(): Promise<void> {
  if ((await push.permission()) === 'granted') await push.register()
}

async function registerPushToken(token: string): Promise<void> {
  await mobileFetch('/api/mobile/devices/register', {
    method: 'POST',
    json: {
      token,
      platform: device.platform,
      device_id: await getDeviceId(),
      app_version: appVersion,
    },
  })
}

async function openNotification(data: Record<string, unknown>): Promise<void> {
  const { deep_link: link, thread_id: thread, review_id: review } = data
  if (typeof link === 'string' && (await openDeepLink(link).catch(() => false))) return
  const address = getAppPageUrl({
    thread: parsePositiveId(thread),
    review: parsePositiveId(review),
  })
  if (address) loadAppPage(address)
}
