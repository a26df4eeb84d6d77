import { getNativeBridge } from '../../../lib/session.ts'

const BLOCKED = 'Microphone access is blocked.'

/** Explains how to allow access to the microphone on the user's system. */
export function getMicrophoneHelp(): string {
  const bridge = getNativeBridge()
  if (bridge?.platform === 'android')
    return 'Quorvin could not access the microphone. Check Quorvin’s microphone permission and Android’s Microphone access privacy switch, then try again.'
  if (bridge)
    return `${BLOCKED} Open your device Settings, find Quorvin, and allow microphone access. Then return to Quorvin and try again.`
  return [BLOCKED, '', 'To enable it:', ...getMicrophonePermissionSteps(navigator.userAgent)].join(
    '\n',
  )
}

function getMicrophonePermissionSteps(userAgent: string): string[] {
  if (/iPad|iPhone|iPod/.test(userAgent))
    return [
      '1. Open Settings app',
      '2. Scroll to Safari (or your browser)',
      '3. Enable Microphone access',
      '4. Return here and refresh',
    ]
  if (/^((?!chrome|android).)*safari/i.test(userAgent))
    return [
      '1. Click Safari → Settings for this Website',
      '2. Set Microphone to "Allow"',
      '3. Refresh this page',
    ]
  return [
    '1. Tap the lock icon (🔒) in the address bar',
    '2. Find "Microphone" and set it to "Allow"',
    '3. Refresh this page',
  ]
}
