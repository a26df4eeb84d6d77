import { ArrowDown, ArrowUp, Pause, SkipForward, TextAlignStart } from 'lucide-react'
import type { ReactElement, ReactNode, Ref } from 'react'
import { UiIcon } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { IconButton, type IconButtonProps } from '../controls/IconButton.tsx'
import { ToolPanelHeader } from '../header/ToolPanelHeader.tsx'
import { Section } from '../sections/Section.tsx'
import './productivity.css'

// Parts that the reminders and tasks panels share.

interface ProductivityHeaderProps {
  title: string
  subtitle: ReactNode
  icon?: ReactElement | undefined
  onClose: () => void
}

export const ProductivityHeader = ({ title, subtitle, ...rest }: ProductivityHeaderProps) => (
  <ToolPanelHeader
    {...rest}
    className="qv-productivity-header"
    title={title}
    note={subtitle}
    noteLabel={`${title} information`}
    closeLabel={`Close ${title}`}
  />
)

interface ProductivityFrameProps extends ProductivityHeaderProps {
  /**
   * Whether the reminders or tasks are displayed in a slide panel. Otherwise, they fill the screen.
   */
  inPanel: boolean
  /** Content above the scrolling part, such as errors and the main buttons. */
  subheader?: ReactNode
  /** Ref for the element that scrolls. */
  body?: Ref<HTMLDivElement>
  children: ReactNode
}

/** The header and scrolling content of the reminders and tasks panels on phones. */
export const ProductivityFrame = ({
  inPanel,
  subheader,
  body,
  children,
  ...header
}: ProductivityFrameProps) => (
  <section
    className={joinClassNames('qv-productivity', !inPanel && 'qv-productivity-fullscreen')}
    aria-label={header.title}
  >
    <ProductivityHeader {...header} />
    {subheader}
    <div ref={body} className="qv-productivity-scroll">
      {children}
    </div>
  </section>
)

interface ProductivitySectionProps {
  title: string
  initiallyOpen?: boolean
  children: ReactNode
}

export const ProductivitySection = (props: ProductivitySectionProps) => (
  <Section toolGroup="productivity" icon={<TextAlignStart />} hidesTitleFromAssistant {...props} />
)

/** Icons that `UiIcon` doesn't include. */
const ICONS: Record<string, ReactElement> = {
  pause: <Pause aria-hidden="true" />,
  skip: <SkipForward aria-hidden="true" />,
  up: <ArrowUp aria-hidden="true" />,
  down: <ArrowDown aria-hidden="true" />,
}

export const ProductivityRowAction = ({
  icon,
  style,
  ...rest
}: Omit<IconButtonProps, 'icon'> & { icon: string }) => (
  <IconButton
    {...rest}
    type="button"
    data-qv-row-action=""
    style={{ ...style, flex: 'none' }}
    icon={ICONS[icon] ?? <UiIcon name={icon} />}
  />
)
