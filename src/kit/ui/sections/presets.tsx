import { SlidersHorizontal } from 'lucide-react'
import type { ReactNode } from 'react'
import { Section, type SectionProps } from './Section.tsx'

interface PresetProps {
  title: string
  initiallyOpen?: boolean
  children: ReactNode
}

/** Folds away on phones; elsewhere only its content is there. */
export const PanelSection = (props: PresetProps) => (
  <Section icon={<SlidersHorizontal />} folds="phone" bare {...props} />
)

/** The same, and on every screen where asked for. */
export const AutoSection = ({
  allScreens = false,
  ...rest
}: PresetProps & { allScreens?: boolean }) => (
  <Section icon={<SlidersHorizontal />} folds={allScreens ? 'always' : 'phone'} bare {...rest} />
)

/** For callers that have asked whether this is a phone. */
export const PhoneDisclosure = ({
  phone,
  label,
  ...rest
}: Pick<SectionProps, 'initiallyOpen' | 'children'> & { phone: boolean; label: ReactNode }) => (
  <Section title={label} folds={phone ? 'always' : 'never'} bare named={false} {...rest} />
)

export const PhoneAdminSection = ({
  initialOpen = false,
  ...rest
}: Omit<PresetProps, 'initiallyOpen' | 'title'> & { title: ReactNode; initialOpen?: boolean }) => (
  <Section initiallyOpen={initialOpen} named={false} {...rest} />
)
