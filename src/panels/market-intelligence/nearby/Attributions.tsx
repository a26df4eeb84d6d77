import { isWebAddress } from '../../../lib/urls.ts'
import { WebLink } from '../results/WebLink.tsx'
import { getDataProviders, type Place } from './nearby.ts'

/** Lists the sources of the data about these places. */
export const Attributions = ({ places }: { places: readonly Pick<Place, 'attributions'>[] }) => (
  <small>
    Google Maps
    {getDataProviders(places).map(({ provider, providerUri }) => (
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

/** Links to the website of a place, and to a map of it. Leaves out links without a complete URL. */
export const PlaceLinks = ({ place }: { place: Pick<Place, 'website' | 'google_maps_url'> }) => (
  <>
    {isWebAddress(place.website) && <WebLink to={place.website}>Website</WebLink>}
    {isWebAddress(place.google_maps_url) && (
      <WebLink to={place.google_maps_url}>Map & directions</WebLink>
    )}
  </>
)
