/*
 * Shows a map from an externally loaded library and keeps it in step with the props. One effect
 * loads the library for a `mapKey`, creates the map and its circle, and stores them in
 * `loadedMap`; two more effects wait for that value before they update the circle and the markers.
 * Choices go the other way: a click or the button for the visible area is reported to the parent,
 * and the circle moves when the parent passes a new `start`.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Button, Toolbar } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import {
  loadMapLibrary,
  milesToMeters,
  getVisibleRadiusInMiles,
  type MapLibrary,
} from './mapLibrary.ts'
import type { Place, Point, StartingPoint } from './nearby.ts'

interface MapPickerProps {
  mapKey: string
  /** Center of the search area. Null until the user has chosen one. */
  start: StartingPoint | null
  miles: number
  places: readonly Place[]
  busy: boolean
  onChoose: (point: Point) => void
  onArea: (point: Point, miles: number) => void
}

/**
 * Center of the map until the user has chosen a starting point: the middle of the contiguous United
 * States.
 */
const DEFAULT_CENTER = { lat: 39.8283, lng: -98.5795 }
const STROKE = '#417e9b'

interface LoadedMap {
  library: MapLibrary
  map: InstanceType<MapLibrary['Map']>
  circle: InstanceType<MapLibrary['Circle']>
}

/** Map that shows the search area as a circle. Clicking the map moves the circle. */
export function SearchAreaMap(props: MapPickerProps) {
  const { mapKey, start, miles, places, busy, onArea } = props
  const canvas = useRef<HTMLDivElement>(null)
  const [loadedMap, setLoadedMap] = useState<LoadedMap | null>(null)
  const [error, setError] = useState<string | null>(null)
  const { lat, lng } = start ?? DEFAULT_CENTER
  const hasStart = start !== null

  // An effect event, so that it reads the current center and distance once the library has loaded,
  // without making them dependencies of the loading effect. As dependencies, they would cause a
  // new map to be created whenever the search area changes.
  const createMap = useEffectEvent((library: MapLibrary, element: HTMLElement): LoadedMap => {
    const center = { lat, lng }
    const map = new library.Map(element, {
      center,
      zoom: hasStart ? 12 : 4,
      mapTypeControl: false,
      streetViewControl: false,
      fullscreenControl: false,
      gestureHandling: 'cooperative',
    })
    const circle = new library.Circle({
      map,
      center,
      radius: milesToMeters(miles),
      strokeColor: STROKE,
      strokeOpacity: 0.9,
      strokeWeight: 2,
      fillColor: STROKE,
      fillOpacity: 0.08,
      clickable: false,
    })
    return { library, map, circle }
  })
  // The click listener is added once per map. Going through an effect event lets it see the
  // current `busy` and `onChoose` instead of those from the time the map was created.
  const selectPoint = useEffectEvent((point: Point) => {
    if (!busy) props.onChoose(point)
  })

  useEffect(() => {
    let isUnmounted = false
    let cleanUp = () => {}
    const loadMap = async () => {
      try {
        const library = await loadMapLibrary(mapKey)
        // The component may have been unmounted, or `mapKey` may have changed, while the library
        // was loading. The effect's cleanup has already run then, so nothing would remove the
        // listener of a map created now.
        if (isUnmounted || !canvas.current) return
        const createdMap = createMap(library, canvas.current)
        const listener = createdMap.map.addListener('click', ({ latLng }) => {
          if (latLng) selectPoint({ lat: latLng.lat(), lng: latLng.lng() })
        })
        cleanUp = () => {
          listener.remove()
          createdMap.circle.setMap(null)
        }
        setLoadedMap(createdMap)
      } catch (failure) {
        if (!isUnmounted) setError(getErrorMessage(failure))
      }
    }
    void loadMap()
    return () => {
      isUnmounted = true
      cleanUp()
      setLoadedMap(null)
    }
  }, [mapKey])

  useEffect(() => {
    if (!loadedMap) return
    loadedMap.circle.setCenter({ lat, lng })
    loadedMap.circle.setRadius(milesToMeters(miles))
    // Only fit the map to the search area if there is a starting point. Otherwise, leave the map
    // where the user has moved it.
    if (hasStart) loadedMap.map.fitBounds(loadedMap.circle.getBounds(), 20)
  }, [loadedMap, lat, lng, miles, hasStart])

  useEffect(() => {
    if (!loadedMap) return undefined
    const { library, map } = loadedMap
    // Places without finite coordinates get no marker. `Number.isFinite` doesn't convert its
    // argument, so a coordinate given as text is left out too.
    const markers = places.flatMap(({ lat: markerLat, lng: markerLng, name }) =>
      Number.isFinite(markerLat) && Number.isFinite(markerLng)
        ? new library.Marker({
            map,
            position: { lat: Number(markerLat), lng: Number(markerLng) },
            title: name,
          })
        : [],
    )
    // Runs before the next set of markers is created, so markers of earlier results don't stay on
    // the map.
    return () => {
      for (const marker of markers) marker.setMap(null)
    }
  }, [loadedMap, places])

  const selectVisibleArea = () => {
    const center = loadedMap?.map.getCenter()
    const corner = loadedMap?.map.getBounds()?.getNorthEast()
    // The map may not have a center or bounds to report, and then the search area stays as it is.
    if (!center || !corner) return
    const point = { lat: center.lat(), lng: center.lng() }
    onArea(point, getVisibleRadiusInMiles(point, { lat: corner.lat(), lng: corner.lng() }))
  }

  return (
    <>
      <div
        ref={canvas}
        className="qv-market-map qv-shape-container"
        role="region"
        aria-label="Business search map"
        hidden={error !== null}
      />
      {error ? (
        <p role="status">{error}</p>
      ) : (
        <Toolbar>
          <Button size="small" disabled={!loadedMap || busy} onClick={selectVisibleArea}>
            Use this map area
          </Button>
          <small>Click the map to move your starting point.</small>
        </Toolbar>
      )}
    </>
  )
}
