import { useAction, useLoad } from '../../../kit/data/index.ts'
import { Button, Failures, List, Row, Section } from '../../../kit/ui/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import type { BiometricStatus, NativeBridge } from '../../../lib/session.ts'

/** Turns the phone app's lock on or off. The shell does the actual work. */
export function MobileAppLock({ bridge }: { bridge: NativeBridge }) {
  const status = useLoad(['app lock'], () =>
    explained(bridge.biometricStatus(), 'Quorvin could not check biometric availability.'),
  )
  const action = useAction()
  const isOn = status.data?.enabled ?? false
  const change = () =>
    action.run('change', async () => {
      const changed = isOn ? bridge.disableBiometric() : bridge.enableBiometric()
      await explained<unknown>(changed, 'Quorvin could not update biometric unlock.')
      await status.reload()
    })
  return (
    <Section family="pf" icon="lock" title="Mobile App Lock">
      <Failures load={status} action={action} />
      <List>
        <Row title={status.data?.label ?? 'Biometric unlock'} note={describe(status.data)}>
          <Button
            tone={isOn ? 'secondary' : 'primary'}
            size="small"
            busy={action.busy}
            disabled={!isOn && !status.data?.available}
            onClick={() => void change()}
          >
            {action.busy ? 'Confirming…' : isOn ? 'Turn Off' : 'Turn On'}
          </Button>
        </Row>
      </List>
    </Section>
  )
}

function describe(status: BiometricStatus | undefined): string {
  if (status?.enabled)
    return 'Enabled. Quorvin locks after the app has been in the background for one minute.'
  if (status?.available)
    return 'Use strong device biometrics to protect your Quorvin mobile session.'
  return status?.reason || 'Checking this device…'
}

/** Adds an error message if the device fails without one. */
async function explained<Result>(work: Promise<Result>, sentence: string): Promise<Result> {
  try {
    return await work
  } catch (failure) {
    throw new Error(messageOf(failure) || sentence, { cause: failure })
  }
}
