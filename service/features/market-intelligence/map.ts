/*
 * Builds a script for the browser on the server, and draws the tiles that its maps request. The
 * script joins Leaflet's code, a statement that adds its stylesheet and the source text of
 * `createFakeMapLibrary`, which therefore runs in the page. There, small classes wrap Leaflet
 * objects and become `window.google.maps`. Circles and markers add themselves to the Leaflet map
 * that their `map` option holds.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { World } from '../../world/world.ts'

/**
 * Serves a replacement for the external map library, so that maps work offline and without an API
 * key. It only supports the functions that the app uses.
 */
export default function marketMap(world: World) {
  world.on('GET /maps/api/js', async ({ query }) => {
    const folder = join(process.cwd(), 'node_modules/leaflet/dist')
    const [code, style] = await Promise.all(
      ['leaflet.js', 'leaflet.css'].map((name) => readFile(join(folder, name), 'utf8')),
    )
    // The name becomes code in the script, so it has to consist of word characters from start to
    // end: "initMap" leads to `window.initMap()`, while "a.b" or a missing name leads to no call.
    const callbackName = /^\w+$/.exec(query.get('callback') ?? '')?.[0]
    // The order matters: the library function reads `L`, which Leaflet's code defines, and the
    // callback may use `google.maps` as soon as it runs.
    const script = [
      code,
      `document.head.append(Object.assign(document.createElement('style'), { textContent: ${JSON.stringify(style)} }))`,
      `(${createFakeMapLibrary.toString()})()`,
      callbackName ? `window.${callbackName}()` : '',
    ]
    // The semicolon keeps the parts separate. With only a line break, the bracket that opens the
    // library function would be read as a call on the result of `append(...)`.
    return new Response(script.join(';\n'), { headers: { 'Content-Type': 'text/javascript' } })
  })
  world.on('GET /tiles/:zoom/:column/:row', ({ params }) => {
    const { zoom, column } = params
    const row = params.row.replace(/\.png$/, '')
    // Depends only on the tile's position, so a tile looks the same on each request. Column 3 and
    // row 5 give (111 + 265) % 120 = 16, which puts the streets at y = 76 and x = 56.
    const streetOffset = (Number(column) * 37 + Number(row) * 53) % 120
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256">
      <rect width="256" height="256" fill="#e8ecef"/>
      <path d="M0 ${60 + streetOffset}H256M${40 + streetOffset} 0V256" stroke="#fff" stroke-width="9"/>
      <path d="M0 ${180 - streetOffset}L256 ${90 + streetOffset}" stroke="#f5f7f8" stroke-width="4"/>
      <rect x="${20 + streetOffset / 2}" y="20" width="34" height="26" rx="3" fill="#d5e3d4"/>
      <text x="8" y="248" font-family="sans-serif" font-size="10" fill="#8a949c">${Number(zoom)}</text>
    </svg>`
    return new Response(drawing, { headers: { 'Content-Type': 'image/svg+xml' } })
  })
}

/**
 * Creates a replacement for the Google Maps library that displays maps with Leaflet. The source
 * code of this function is sent to the page, so it can't use anything else in this file.
 */
function createFakeMapLibrary() {
  // oxlint-disable-next-line typescript/no-explicit-any -- Leaflet adds `L` to the page.
  const page = window as any
  const L = page.L
  // Leaflet stores coordinates as numbers, but code written for Google Maps calls `lat()` and
  // `lng()`.
  const toGoogleLatLng = (coordinates: { lat: number; lng: number }) => ({
    lat: () => coordinates.lat,
    lng: () => coordinates.lng,
  })
  class Map {
    leafletMap
    constructor(element: HTMLElement, options: { center: object; zoom: number }) {
      this.leafletMap = L.map(element, {
        scrollWheelZoom: false,
        attributionControl: false,
      }).setView(options.center, options.zoom)
      L.tileLayer('/tiles/{z}/{x}/{y}.png').addTo(this.leafletMap)
    }
    getCenter() {
      return toGoogleLatLng(this.leafletMap.getCenter())
    }
    getBounds() {
      return { getNorthEast: () => toGoogleLatLng(this.leafletMap.getBounds().getNorthEast()) }
    }
    fitBounds(bounds: object, margin: number) {
      this.leafletMap.fitBounds(bounds, { padding: [margin, margin], animate: false })
    }
    addListener(name: string, listener: (event: object) => void) {
      const handleMapEvent = (event: { latlng: { lat: number; lng: number } }) =>
        listener({ latLng: toGoogleLatLng(event.latlng) })
      // `off` needs the same function that `on` received, so the wrapper has a name and `remove`
      // reuses it.
      this.leafletMap.on(name, handleMapEvent)
      return { remove: () => this.leafletMap.off(name, handleMapEvent) }
    }
  }
  class Circle {
    leafletCircle
    constructor(options: {
      map: Map
      center: object
      radius: number
      strokeColor: string
      fillOpacity: number
    }) {
      const { map, center, radius, strokeColor: color, fillOpacity } = options
      this.leafletCircle = L.circle(center, {
        radius,
        color,
        weight: 2,
        fillOpacity,
        interactive: false,
      })
      this.leafletCircle.addTo(map.leafletMap)
    }
    setCenter(center: object) {
      this.leafletCircle.setLatLng(center)
    }
    setRadius(metres: number) {
      this.leafletCircle.setRadius(metres)
    }
    getBounds() {
      return this.leafletCircle.getBounds()
    }
    setMap() {
      this.leafletCircle.remove()
    }
  }
  class Marker {
    leafletMarker
    constructor({ map, position, title }: { map: Map; position: object; title: string }) {
      // A circle marker's radius is in pixels, so it keeps its size when zooming, unlike `Circle`,
      // whose radius is in metres.
      this.leafletMarker = L.circleMarker(position, {
        radius: 6,
        weight: 2,
        color: '#1f4f68',
        fillOpacity: 0.8,
      })
      this.leafletMarker.bindTooltip(title).addTo(map.leafletMap)
    }
    setMap() {
      this.leafletMarker.remove()
    }
  }
  page.google = { maps: { Map, Circle, Marker } }
}
