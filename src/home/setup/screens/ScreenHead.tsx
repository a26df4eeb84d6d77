import type { ReactNode } from 'react'
import { Notice } from '../../../kit/ui/index.ts'
import type { SetupScreenProps } from '../setup.ts'

interface ScreenHeadProps {
  /** Short text above the title. */
  eyebrow?: string
  title: string
  children: ReactNode
}

export const ScreenHead = ({ eyebrow, title, children }: ScreenHeadProps) => (
  <header className="qv-setup-head">
    {eyebrow && <small>{eyebrow}</small>}
    <h3>{title}</h3>
    <p>{children}</p>
  </header>
)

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
