import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import { Button, ErrorNotices, List, Row, Section } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { BiometricStatus, NativeBridge } from '../../../lib/session.ts'

/** Setting for locking the phone app with biometrics. The native shell locks and unlocks it. */
export function MobileAppLock({ bridge }: { bridge: NativeBridge }) {
  const status = useLoad(['app lock'], () =>
    withFallbackErrorMessage(
      bridge.biometricStatus(),
      'Quorvin could not check biometric availability.',
    ),
  )
  const action = useActionRunner()
  const isOn = status.data?.enabled ?? false
  const toggleBiometricUnlock = () =>
    action.run('change', async () => {
      const changed = isOn ? bridge.disableBiometric() : bridge.enableBiometric()
      await withFallbackErrorMessage<unknown>(changed, 'Quorvin could not update biometric unlock.')
      await status.reload()
    })
  return (
    <Section toolGroup="pf" icon="lock" title="Mobile App Lock">
      <ErrorNotices loadState={status} actionRunner={action} />
      <List>
        <Row
          title={status.data?.label ?? 'Biometric unlock'}
          note={describeBiometricStatus(status.data)}
        >
          <Button
            tone={isOn ? 'secondary' : 'primary'}
            size="small"
            busy={action.busy}
            disabled={!isOn && !status.data?.available}
            onClick={() => void toggleBiometricUnlock()}
          >
            {action.busy ? 'Confirming…' : isOn ? 'Turn Off' : 'Turn On'}
          </Button>
        </Row>
      </List>
    </Section>
  )
}

function describeBiometricStatus(status: BiometricStatus | undefined): string {
  if (status?.enabled)
    return 'Enabled. Quorvin locks after the app has been in the background for one minute.'
  if (status?.available)
    return 'Use strong device biometrics to protect your Quorvin mobile session.'
  return status?.reason || 'Checking this device…'
}

/**
 * Waits for the result of a native function of the phone app. If the function fails without a
 * message, rejects with `fallbackMessage`.
 */
async function withFallbackErrorMessage<Result>(
  work: Promise<Result>,
  fallbackMessage: string,
): Promise<Result> {
  try {
    return await work
  } catch (failure) {
    throw new Error(getErrorMessage(failure) || fallbackMessage, { cause: failure })
  }
}
