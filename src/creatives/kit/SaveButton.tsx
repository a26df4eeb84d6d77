import { Button, type ButtonProps } from '../../kit/ui/index.ts'

/** Can be clicked even while something else is running: `createSaveQueue` remembers the click. */
export const SaveButton = (props: ButtonProps) => <Button tone="primary" {...props} type="submit" />
