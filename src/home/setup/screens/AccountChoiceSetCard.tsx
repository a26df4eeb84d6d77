import { Notice } from '../../../kit/ui/index.ts'
import type { SetupScreenProps } from '../setup.ts'

interface AccountChoiceSetCardProps extends Pick<SetupScreenProps, 'editableToolMenu'> {
  label: string
}

/** Shown to users who don't own the account, in place of choices that only the owner can make. */
export const AccountChoiceSetCard = ({ label, editableToolMenu }: AccountChoiceSetCardProps) => (
  <Notice tone="success" aria-live="off">
    <strong>Your account’s {label} is already set</strong>
    <p>
      These choices are shared across the account, so the account owner manages them.{' '}
      {editableToolMenu
        ? 'Your personal tool menu and Dashboard are yours to choose before launch.'
        : 'Your personal Dashboard choice is still yours to select before launch.'}
    </p>
  </Notice>
)
