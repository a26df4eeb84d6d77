import { Receipt, SlidersHorizontal, TextAlignStart } from 'lucide-react'
import type { ReactNode } from 'react'
import type { IconChoice } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import { Section, type SectionProps } from './Section.tsx'

interface PhoneSectionProps {
  title: string
  initiallyOpen?: boolean
  /** For callers that decide it themselves; otherwise phones fold it. */
  phone?: boolean
  children: ReactNode
}

/**
 * Makes the section of a family of tools, which folds away on phones and elsewhere is nothing but
 * its content: `export const SalesSection = phoneSection('sales')`.
 */
export const phoneSection =
  (family: string, icon: IconChoice = <SlidersHorizontal />, named = true) =>
  ({ phone, ...rest }: PhoneSectionProps) => {
    const folds = phone === undefined ? 'phone' : phone ? 'always' : 'never'
    return <Section family={family} icon={icon} named={named} folds={folds} bare {...rest} />
  }

export const PanelSection = phoneSection('pf')
export const CommunicationsSection = phoneSection('comm')
export const SalesSection = phoneSection('sales')
export const PublishingSection = phoneSection('pub', <TextAlignStart />)
export const ExpenseSection = phoneSection('expense', <Receipt />, false)
export const PeopleSection = phoneSection('people', <TextAlignStart />, false)
/** About outside services, and what the account uses of them. */
export const PhoneServiceSection = phoneSection('phone-service', 'info')
export const WorkSection = phoneSection('work', <TextAlignStart />, false)

const AutomationSection = phoneSection('auto')

/** Folds on every screen where asked for. */
export const AutoSection = ({
  allScreens = false,
  ...rest
}: Omit<PhoneSectionProps, 'phone'> & { allScreens?: boolean }) => (
  <AutomationSection {...rest} {...(allScreens && { phone: true })} />
)

interface PhoneHelpProps extends Pick<SectionProps, 'className' | 'children'> {
  title?: string
  /** For callers that decide it themselves. */
  phone?: boolean
}

/** An explanation that phones keep behind its title, and that stands there elsewhere. */
export const PhoneHelp = ({ title = 'About this', phone, className, children }: PhoneHelpProps) => (
  <Section
    title={title}
    icon={
      <span className="qv-question-mark" aria-hidden="true">
        ?
      </span>
    }
    folds={phone === undefined ? 'phone' : phone ? 'always' : 'never'}
    bare
    named={false}
    className={classes('qv-section-quiet', className)}
  >
    {children}
  </Section>
)

/** What fields take as their `help`, where it is long. */
export const AutoHelp = ({ children }: Pick<SectionProps, 'children'>) => (
  <PhoneHelp title="More information" className="qv-auto-help">
    {children}
  </PhoneHelp>
)

/** Folds for callers that have asked whether this is a phone, under any words. */
export const PhoneDisclosure = ({
  phone,
  label,
  ...rest
}: Pick<SectionProps, 'initiallyOpen' | 'children'> & { phone: boolean; label: ReactNode }) => (
  <Section
    title={label}
    folds={phone ? 'always' : 'never'}
    bare
    named={false}
    className="qv-phone-disclosure"
    {...rest}
  />
)

export const PhoneAdminSection = ({
  initialOpen = false,
  ...rest
}: Pick<SectionProps, 'title' | 'children'> & { initialOpen?: boolean }) => (
  <Section family="phone-admin" initiallyOpen={initialOpen} named={false} {...rest} />
)
