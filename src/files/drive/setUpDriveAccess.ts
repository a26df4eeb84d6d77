import { alertCodeLoadErrorOrUpdate } from '../../kit/ui/codeLoadErrors.ts'
import { getSession } from '../../lib/session.ts'

const PICKER = 'https://apis.google.com/js/api.js'
const SIGN_IN = 'https://accounts.google.com/gsi/client'

declare global {
  /**
   * Adds the types of two global functions, which links in the assistant's answers call, and of the
   * loader for Google's scripts.
   */
  interface Window {
    qvRefreshDriveAccess?: () => void
    qvOpenDrivePicker?: () => void
    /** Loads one of Google's own modules, such as the file picker. */
    gapi?: { load(module: string, onLoad: () => void): void }
  }
}

/**
 * Loads the scripts for Google Drive, and defines the global functions that links in the
 * assistant's answers call to use it.
 */
export function setUpDriveAccess(): () => void {
  window.qvRefreshDriveAccess = () =>
    void import('./driveAccess.ts').then(
      (drive) => drive.refreshDriveAccess(),
      alertCodeLoadErrorOrUpdate,
    )
  window.qvOpenDrivePicker = () =>
    void import('./driveAccess.ts').then(
      (drive) => drive.openDrivePicker(),
      alertCodeLoadErrorOrUpdate,
    )
  if (getSession().driveConfig) {
    addScript(PICKER, () =>
      window.gapi?.load('picker', () => console.info('[QV] Google Picker API loaded')),
    )
    addScript(SIGN_IN)
  }
  return () => {
    delete window.qvRefreshDriveAccess
    delete window.qvOpenDrivePicker
  }
}

function addScript(src: string, onload: (() => void) | null = null): void {
  document.head.append(Object.assign(document.createElement('script'), { src, onload }))
}
