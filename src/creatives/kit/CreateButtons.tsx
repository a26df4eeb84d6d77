import { Button } from '../../kit/ui/index.ts'

interface CreateButtonsProps {
  /**
   * The buttons from left to right. The first one creates an item, the others ask the assistant for
   * help.
   */
  actions: readonly { label: string; disabled: boolean; onClick: () => void }[]
}

/** Buttons above a list that start something new. */
export const CreateButtons = ({ actions }: CreateButtonsProps) =>
  actions.map(({ label, ...button }, index) => (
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
