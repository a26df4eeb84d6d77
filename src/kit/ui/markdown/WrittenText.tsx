import './markdown.css'

/** Markdown as it was written, until what reads it has come. */
export const WrittenText = ({ text }: { text: string }) => (
  <div className="qv-md qv-md-plain">{text}</div>
)
