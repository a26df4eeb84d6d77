import { useCopyToClipboard } from '../../../kit/data/index.ts'
import { Button } from '../../../kit/ui/index.ts'

/** A URL with a button to copy it, for the settings at the provider. */
export function CopyableAddress({ address, missing }: { address: string; missing?: string }) {
  const { result, copy } = useCopyToClipboard(1500)
  return (
    <div className="qv-copy-address">
      <code>{address || missing}</code>
      <Button size="small" disabled={!address} onClick={() => void copy(address)}>
        {result ?? 'Copy'}
      </Button>
    </div>
  )
}
