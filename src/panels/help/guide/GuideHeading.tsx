interface GuideHeadingProps {
  title: string
  children: string
}

/**
 * The heading of a page in the guide. It can have the focus, because some browsers only scroll with
 * the keyboard if something is focused.
 */
export const GuideHeading = ({ title, children }: GuideHeadingProps) => (
  // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- Keyboard users need the focus to scroll.
  <header className="qv-guide-heading" role="group" aria-label={title} tabIndex={0}>
    <h3>{title}</h3>
    <p>{children}</p>
  </header>
)
