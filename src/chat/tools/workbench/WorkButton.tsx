import { useState } from 'react'
import { Button, type ButtonProps } from '../../../kit/ui/index.ts'

interface WorkButtonProps extends Omit<ButtonProps, 'onClick' | 'busy'> {
  /** Another action is running. */
  disabled: boolean
  onPress: () => Promise<void>
}

/** Displays its own progress and keeps focus, while other buttons are disabled. */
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
