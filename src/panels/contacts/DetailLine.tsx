import './detail-line.css'

/** Addresses and numbers in a line, where none of them is broken in two if it fits. */
export const DetailLine = ({ details }: { details: readonly string[] }) => (
  <span className="qv-contact-ways">
    {details.map((detail, index) => (
      <span key={index}>{index < details.length - 1 ? `${detail} · ` : detail}</span>
    ))}
  </span>
)
