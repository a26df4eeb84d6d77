/*
 * Gathers the shell's phone functions in one object, which `loadWebApp` assigns to
 * `window.QuorvinMobile` before it imports the web app. The biometric members report the feature
 * as unavailable and switched off.
 */
import type { NativeBridge } from '../lib/session.ts'
import { device } from './device/native.ts'
import { takePendingAttachments } from './files/attachments.ts'
import { captureDocument, captureVideo, choosePhotos } from './files/capture.ts'
import { openChatPageOrWebsite, openWebsite } from './links/website.ts'
import { appendPathToOrigin, isRootRelativeUrl } from './requests/serviceTarget.ts'
import { deleteAccount } from './session/deleteAccount.ts'
import { logout } from './session/logout.ts'
import { webOrigin } from './settings.ts'

/** The functions of the phone that the web app can call. */
export const bridge: NativeBridge = {
  native: true,
  platform: device.platform,
  biometricsEnabled: false,
  // Falls back to the unchanged path if it isn't root-relative or if `appendPathToOrigin` gives a
  // falsy result.
  assetUrl: (path) => (isRootRelativeUrl(path) && appendPathToOrigin(webOrigin, path)) || path,
  navigate: openChatPageOrWebsite,
  openWebsite,
  logout,
  deleteAccount,
  captureDocument,
  captureVideo,
  choosePhotos,
  takePendingAttachments,
  async biometricStatus() {
    return { available: false, enabled: false, label: 'Biometric unlock' }
  },
  // Because the function is async, callers get a rejected promise, not a synchronous exception.
  async enableBiometric() {
    throw new Error('Strong biometric authentication is not available.')
  },
  async disableBiometric() {
    await device.secrets.remove('biometric_enabled')
    return { enabled: false }
  },
}
