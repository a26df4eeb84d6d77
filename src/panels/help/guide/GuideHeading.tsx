interface GuideHeadingProps {
  title: string
  children: string
}

/**
 * The heading of a page in the help guide. It can be focused, because some browsers only scroll
 * with the keyboard if an element of the page has the focus.
 */
export const GuideHeading = ({ title, children }: GuideHeadingProps) => (
  // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- Keyboard users need the focus to scroll.
  <header className="qv-guide-heading" role="group" aria-label={title} tabIndex={0}>
    <h3>{title}</h3>
    <p>{children}</p>
  </header>
)
