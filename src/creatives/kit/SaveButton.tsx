import { Button, type ButtonProps } from '../../kit/ui/index.ts'

/** While something is at work it takes a press, too: what `createSavePresses` remembers. */
export const SaveButton = (props: ButtonProps) => <Button tone="primary" {...props} type="submit" />
