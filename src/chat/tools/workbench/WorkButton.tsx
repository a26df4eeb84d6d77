import { useState } from 'react'
import { Button, type ButtonProps } from '../../../kit/ui/index.ts'

interface WorkButtonProps extends Omit<ButtonProps, 'onClick' | 'busy'> {
  /** Something else is under way. */
  disabled: boolean
  onPress: () => Promise<void>
}

/** Shows its own work, and keeps the focus meanwhile; the others wait. */
export function WorkButton({ disabled, onPress, ...rest }: WorkButtonProps) {
  const [isRunning, setRunning] = useState(false)
  const press = async () => {
    setRunning(true)
    await onPress()
    setRunning(false)
  }
  return (
    <Button
      size="small"
      {...rest}
      busy={isRunning}
      disabled={disabled && !isRunning}
      onClick={() => void press()}
    />
  )
}
