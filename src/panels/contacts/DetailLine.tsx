import './detail-line.css'

/** Shows contact details in a line. Each of them stays on one line if it fits. */
export const DetailLine = ({ details }: { details: readonly string[] }) => (
  <span className="qv-contact-ways">
    {details.map((detail, index) => (
      <span key={index}>{index < details.length - 1 ? `${detail} · ` : detail}</span>
    ))}
  </span>
)
