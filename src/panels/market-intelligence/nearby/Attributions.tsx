import { isWebAddress } from '../../../lib/urls.ts'
import { WebLink } from '../results/WebLink.tsx'
import { attributionsOf, type Place } from './nearby.ts'

/** Who the facts about these places come from. */
export const Attributions = ({ places }: { places: readonly Pick<Place, 'attributions'>[] }) => (
  <small>
    Google Maps
    {attributionsOf(places).map(({ provider, providerUri }) => (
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

/** Only whole addresses lead anywhere. */
export const PlaceLinks = ({ place }: { place: Pick<Place, 'website' | 'google_maps_url'> }) => (
  <>
    {isWebAddress(place.website) && <WebLink to={place.website}>Website</WebLink>}
    {isWebAddress(place.google_maps_url) && (
      <WebLink to={place.google_maps_url}>Map & directions</WebLink>
    )}
  </>
)
