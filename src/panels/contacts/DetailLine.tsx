import './detail-line.css'

/**
 * Shows contact details in a line, separated by dots. If they don't fit, the line breaks between
 * two of them.
 */
export const DetailLine = ({ details }: { details: readonly string[] }) => (
  <span className="qv-contact-ways">
    {details.map((detail, index) => (
      <span key={index}>{index < details.length - 1 ? `${detail} · ` : detail}</span>
    ))}
  </span>
)
