import { Button } from '../../kit/ui/index.ts'

interface WayButtonsProps {
  /** The first is the one to take, the last asks Quorvin. */
  ways: readonly { label: string; disabled: boolean; onClick: () => void }[]
}

/** The ways to something new, above what there is. */
export const WayButtons = ({ ways }: WayButtonsProps) =>
  ways.map(({ label, ...button }, index) => (
    <Button
      key={label}
      size="small"
      icon={index === 0 ? 'add' : 'sparkles'}
      tone={index === 0 ? 'primary' : 'quiet'}
      {...button}
    >
      {label}
    </Button>
  ))
