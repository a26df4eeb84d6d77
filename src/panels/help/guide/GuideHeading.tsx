interface GuideHeadingProps {
  title: string
  children: string
}

/** Begins a page of the guide. Some browsers scroll by keys only where something has the focus. */
export const GuideHeading = ({ title, children }: GuideHeadingProps) => (
  // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keys scroll what has the focus
  <header className="qv-guide-heading" role="group" aria-label={title} tabIndex={0}>
    <h3>{title}</h3>
    <p>{children}</p>
  </header>
)
