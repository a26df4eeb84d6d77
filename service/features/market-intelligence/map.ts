import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { World } from '../../world/world.ts'

/**
 * A map that works without a key or a network. It supports the few calls that the app makes, and
 * has plain tiles.
 */
export default function marketMap(world: World) {
  world.on('GET /maps/api/js', async ({ query }) => {
    const folder = join(process.cwd(), 'node_modules/leaflet/dist')
    const [code, style] = await Promise.all(
      ['leaflet.js', 'leaflet.css'].map((name) => readFile(join(folder, name), 'utf8')),
    )
    const ready = /^\w+$/.exec(query.get('callback') ?? '')?.[0]
    const script = [
      code,
      `document.head.append(Object.assign(document.createElement('style'), { textContent: ${JSON.stringify(style)} }))`,
      `(${createMapLibrary.toString()})()`,
      ready ? `window.${ready}()` : '',
    ]
    return new Response(script.join(';\n'), { headers: { 'Content-Type': 'text/javascript' } })
  })
  world.on('GET /tiles/:zoom/:column/:row', ({ params }) => {
    const { zoom, column } = params
    const row = params.row.replace(/\.png$/, '')
    const shift = (Number(column) * 37 + Number(row) * 53) % 120
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256">
      <rect width="256" height="256" fill="#e8ecef"/>
      <path d="M0 ${60 + shift}H256M${40 + shift} 0V256" stroke="#fff" stroke-width="9"/>
      <path d="M0 ${180 - shift}L256 ${90 + shift}" stroke="#f5f7f8" stroke-width="4"/>
      <rect x="${20 + shift / 2}" y="20" width="34" height="26" rx="3" fill="#d5e3d4"/>
      <text x="8" y="248" font-family="sans-serif" font-size="10" fill="#8a949c">${Number(zoom)}</text>
    </svg>`
    return new Response(drawing, { headers: { 'Content-Type': 'image/svg+xml' } })
  })
}

/** Runs in the page, so it can't use anything else in this file. */
function createMapLibrary() {
  // oxlint-disable-next-line typescript/no-explicit-any -- Leaflet adds `L` to the page.
  const page = window as any
  const L = page.L
  const getPoint = (found: { lat: number; lng: number }) => ({
    lat: () => found.lat,
    lng: () => found.lng,
  })
  class Map {
    own
    constructor(element: HTMLElement, options: { center: object; zoom: number }) {
      this.own = L.map(element, { scrollWheelZoom: false, attributionControl: false }).setView(
        options.center,
        options.zoom,
      )
      L.tileLayer('/tiles/{z}/{x}/{y}.png').addTo(this.own)
    }
    getCenter() {
      return getPoint(this.own.getCenter())
    }
    getBounds() {
      return { getNorthEast: () => getPoint(this.own.getBounds().getNorthEast()) }
    }
    fitBounds(bounds: object, margin: number) {
      this.own.fitBounds(bounds, { padding: [margin, margin], animate: false })
    }
    addListener(name: string, hear: (event: object) => void) {
      const tell = (event: { latlng: { lat: number; lng: number } }) =>
        hear({ latLng: getPoint(event.latlng) })
      this.own.on(name, tell)
      return { remove: () => this.own.off(name, tell) }
    }
  }
  class Circle {
    own
    constructor(options: {
      map: Map
      center: object
      radius: number
      strokeColor: string
      fillOpacity: number
    }) {
      const { map, center, radius, strokeColor: color, fillOpacity } = options
      this.own = L.circle(center, { radius, color, weight: 2, fillOpacity, interactive: false })
      this.own.addTo(map.own)
    }
    setCenter(center: object) {
      this.own.setLatLng(center)
    }
    setRadius(metres: number) {
      this.own.setRadius(metres)
    }
    getBounds() {
      return this.own.getBounds()
    }
    setMap() {
      this.own.remove()
    }
  }
  class Marker {
    own
    constructor({ map, position, title }: { map: Map; position: object; title: string }) {
      this.own = L.circleMarker(position, {
        radius: 6,
        weight: 2,
        color: '#1f4f68',
        fillOpacity: 0.8,
      })
      this.own.bindTooltip(title).addTo(map.own)
    }
    setMap() {
      this.own.remove()
    }
  }
  page.google = { maps: { Map, Circle, Marker } }
}
