/*
 * Draws a map with the search circle and a marker for each place, and reports where the user wants
 * to search. One effect loads the library and creates the map for a key; two others wait for the
 * result in `shown` and then keep the circle and the markers in step with the props. A click or
 * the button only calls the parent, and the circle moves once new props arrive.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Button, Toolbar } from '../../../kit/ui/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { loadMapLibrary, metresOf, radiusWithin, type MapLibrary } from './mapLibrary.ts'
import type { Place, Point, StartingPoint } from './nearby.ts'

interface MapPickerProps {
  mapKey: string
  /** Null until a starting point is chosen. */
  start: StartingPoint | null
  miles: number
  places: readonly Place[]
  busy: boolean
  onChoose: (point: Point) => void
  onArea: (point: Point, miles: number) => void
}

/** The center of the contiguous United States. */
const ANYWHERE = { lat: 39.8283, lng: -98.5795 }
const STROKE = '#417e9b'

/**
 * The objects that the later effects need, kept together so that they appear and disappear in one
 * state change.
 */
interface Shown {
  library: MapLibrary
  map: InstanceType<MapLibrary['Map']>
  circle: InstanceType<MapLibrary['Circle']>
}

/** Shows the search area as a circle on a map, where the user can move it. */
export function MapPicker(props: MapPickerProps) {
  const { mapKey, start, miles, places, busy, onArea } = props
  const canvas = useRef<HTMLDivElement>(null)
  const [shown, setShown] = useState<Shown | null>(null)
  const [error, setError] = useState<string | null>(null)
  // The fallback only gives the map and circle a position. `hasStart` must be kept separately,
  // because the coordinates alone don't tell whether the user chose them.
  const { lat, lng } = start ?? ANYWHERE
  const hasStart = start !== null

  // An effect event reads the latest props without making them dependencies. Otherwise each change
  // of position or radius would rebuild the whole map.
  const draw = useEffectEvent((library: MapLibrary, element: HTMLElement): Shown => {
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
      radius: metresOf(miles),
      strokeColor: STROKE,
      strokeOpacity: 0.9,
      strokeWeight: 2,
      fillColor: STROKE,
      fillOpacity: 0.08,
      clickable: false,
    })
    return { library, map, circle }
  })
  // The click listener is added once per map, but through this event it still sees the current
  // `busy` and `onChoose`.
  const choose = useEffectEvent((point: Point) => {
    if (!busy) props.onChoose(point)
  })

  useEffect(() => {
    // Loading can't be cancelled. If the component unmounts or the key changes meanwhile, this
    // flag stops `show` before it draws a map that nothing would clean up.
    let isOver = false
    let clear = () => {}
    const show = async () => {
      try {
        const library = await loadMapLibrary(mapKey)
        if (isOver || !canvas.current) return
        const made = draw(library, canvas.current)
        const listener = made.map.addListener('click', ({ latLng }) => {
          if (latLng) choose({ lat: latLng.lat(), lng: latLng.lng() })
        })
        clear = () => {
          listener.remove()
          made.circle.setMap(null)
        }
        setShown(made)
      } catch (failure) {
        if (!isOver) setError(messageOf(failure))
      }
    }
    void show()
    return () => {
      isOver = true
      clear()
      setShown(null)
    }
  }, [mapKey])

  useEffect(() => {
    if (!shown) return
    shown.circle.setCenter({ lat, lng })
    shown.circle.setRadius(metresOf(miles))
    // Without a starting point, the user can move the map freely.
    if (hasStart) shown.map.fitBounds(shown.circle.getBounds(), 20)
  }, [shown, lat, lng, miles, hasStart])

  useEffect(() => {
    if (!shown) return undefined
    const { library, map } = shown
    // Places without finite coordinates get no marker: the empty array makes `flatMap` drop them.
    const markers = places.flatMap(({ lat: top, lng: left, name }) =>
      Number.isFinite(top) && Number.isFinite(left)
        ? new library.Marker({
            map,
            position: { lat: Number(top), lng: Number(left) },
            title: name,
          })
        : [],
    )
    // Markers stay on the map until they are detached, so without this, those of earlier results
    // would pile up.
    return () => {
      for (const marker of markers) marker.setMap(null)
    }
  }, [shown, places])

  const takeArea = () => {
    // The map has no bounds until it is initialized, in which case the button does nothing.
    // Otherwise the radius is worked out from the center to the north-east corner of the visible
    // area.
    const center = shown?.map.getCenter()
    const corner = shown?.map.getBounds()?.getNorthEast()
    if (!center || !corner) return
    const point = { lat: center.lat(), lng: center.lng() }
    onArea(point, radiusWithin(point, { lat: corner.lat(), lng: corner.lng() }))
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
          <Button size="small" disabled={!shown || busy} onClick={takeArea}>
            Use this map area
          </Button>
          <small>Click the map to move your starting point.</small>
        </Toolbar>
      )}
    </>
  )
}
