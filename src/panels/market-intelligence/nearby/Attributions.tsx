import { isWebAddress } from '../../../lib/urls.ts'
import { WebLink } from '../results/WebLink.tsx'
import { getAttributions, type Place } from './nearby.ts'

/** Names the sources of the data about these places. */
export const Attributions = ({ places }: { places: readonly Pick<Place, 'attributions'>[] }) => (
  <small>
    Google Maps
    {getAttributions(places).map(({ provider, providerUri }) => (
      <span key={provider || providerUri}>
        {' · '}
        {isWebAddress(providerUri) ? (
          <WebLink to={providerUri}>{provider || 'Source'}</WebLink>
        ) : (
          provider
        )}
      </span>
    ))}
  </small>
)

/** Incomplete web addresses aren't displayed as links. */
export const PlaceLinks = ({ place }: { place: Pick<Place, 'website' | 'google_maps_url'> }) => (
  <>
    {isWebAddress(place.website) && <WebLink to={place.website}>Website</WebLink>}
    {isWebAddress(place.google_maps_url) && (
      <WebLink to={place.google_maps_url}>Map & directions</WebLink>
    )}
  </>
)
