/*
 * Offers up to three ways to give a route its starting point and leaves the work to callbacks.
 * Only the device location goes through the action runner, which supplies the busy state and the
 * error shown here; the other two callbacks are called directly on click.
 */
import { useActionRunner } from '../../../../kit/data/index.ts'
import { Button } from '../../../../kit/ui/index.ts'
import './route.css'

interface StartingPointChooserProps {
  /**
   * If the label is null or empty, both the line with the approximate location and its button are
   * left out.
   */
  request: { approximate_label: string | null }
  /**
   * Called to start the route at the device's location. Rejects if the location isn't available.
   */
  onUseLocation: () => Promise<void>
  onTypeOrigin: () => void
  /**
   * The button for this needs the callback as well as a label. Without the callback, the label is
   * still shown as text.
   */
  onUseApproximate?: (() => void) | undefined
}

/** Asks for the starting point of a route. */
export function StartingPointChooser({
  request: { approximate_label: place },
  onUseLocation,
  onTypeOrigin,
  onUseApproximate,
}: StartingPointChooserProps) {
  // When onUseLocation rejects, the alert shows its own fixed text and not the message of the
  // error, so any failure in that callback reads as a missing location.
  const { run, busy, error } = useActionRunner()
  return (
    <section className="qv-route qv-shape-container" aria-label="Choose a starting point">
      <b>Choose a starting point</b>
      <p>
        Device coordinates are used for this request only and are not saved to chat, memory, or your
        profile.
      </p>
      {place && <p>Approximate network location: {place}</p>}
      {error && (
        <p className="qv-route-warning" role="alert">
          The browser did not provide a location. You can allow location access and retry, or type a
          starting point.
        </p>
      )}
      <div className="qv-route-choices">
        <Button
          size="small"
          icon="pin"
          disabled={busy}
          onClick={() => void run('locate', onUseLocation)}
        >
          {busy ? 'Locating…' : 'Use my location'}
        </Button>
        <Button size="small" onClick={onTypeOrigin}>
          Type a starting point
        </Button>
        {place && onUseApproximate && (
          <Button size="small" onClick={onUseApproximate}>
            Use {place}
          </Button>
        )}
      </div>
    </section>
  )
}
