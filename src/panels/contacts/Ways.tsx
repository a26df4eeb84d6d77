import './ways.css'

/** Addresses and numbers in a line, where none of them is broken in two if it fits. */
export const Ways = ({ ways }: { ways: readonly string[] }) => (
  <span className="qv-contact-ways">
    {ways.map((way, index) => (
      <span key={index}>{index < ways.length - 1 ? `${way} · ` : way}</span>
    ))}
  </span>
)
