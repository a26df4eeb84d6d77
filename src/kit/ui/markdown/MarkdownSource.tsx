import './markdown.css'

/** The original Markdown, displayed until the code that renders it has loaded. */
export const MarkdownSource = ({ text }: { text: string }) => (
  <div className="qv-md qv-md-plain">{text}</div>
)
