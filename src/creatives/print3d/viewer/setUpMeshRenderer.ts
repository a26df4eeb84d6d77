import { getTriangleEdges, FLOATS_PER_CORNER } from './triangles.ts'

/** Viewing angle and zoom of a displayed 3D model. The angles are in radians. */
export interface ModelView {
  spin: number
  tilt: number
  zoom: number
  edges: boolean
}

export interface Drawing {
  draw: (view: ModelView) => void
  dispose: () => void
}

/**
 * Maximum number of triangles for which a 3D model is rendered with edges. Larger models are
 * rendered without them, so that the viewer stays responsive.
 */
export const MAX_WITH_EDGES = 300_000
const BYTES_PER_FLOAT = 4

/** Thrown if WebGL isn't available, so that the viewer can show an explanation. */
export class WebGLUnavailableError extends Error {}

/**
 * Sets up a WebGL canvas that displays a 3D model: the triangles from `parseStl`. `onContextLost`
 * is called if the canvas loses its WebGL context.
 */
export function setUpMeshRenderer(
  canvas: HTMLCanvasElement,
  triangles: Float32Array<ArrayBuffer>,
  onContextLost: () => void,
): Drawing {
  const gl = canvas.getContext('webgl', { alpha: true, antialias: true })
  if (!gl) throw new WebGLUnavailableError('3D graphics aren’t available.')
  const handleContextLost = (event: Event) => {
    event.preventDefault()
    onContextLost()
  }
  canvas.addEventListener('webglcontextlost', handleContextLost)
  const program = buildShaderProgram(gl)
  const getShaderUniformLocation = (name: string) => gl.getUniformLocation(program, name)
  const uniforms = {
    angles: getShaderUniformLocation('angles'),
    scale: getShaderUniformLocation('scale'),
    isEdge: getShaderUniformLocation('isEdge'),
  }
  const createVertexBuffer = (data: Float32Array<ArrayBuffer>) => {
    const buffer = gl.createBuffer()
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer)
    gl.bufferData(gl.ARRAY_BUFFER, data, gl.STATIC_DRAW)
    return { buffer, corners: data.length / FLOATS_PER_CORNER }
  }
  const surface = createVertexBuffer(triangles)
  let edges: typeof surface | null = null

  const drawVertexBuffer = ({ buffer, corners }: typeof surface, mode: number) => {
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer)
    for (const [name, offset] of [
      ['position', 0],
      ['normal', 3],
    ] as const) {
      const attribute = gl.getAttribLocation(program, name)
      gl.enableVertexAttribArray(attribute)
      gl.vertexAttribPointer(
        attribute,
        3,
        gl.FLOAT,
        false,
        FLOATS_PER_CORNER * BYTES_PER_FLOAT,
        offset * BYTES_PER_FLOAT,
      )
    }
    gl.uniform1f(uniforms.isEdge, mode === gl.LINES ? 1 : 0)
    gl.drawArrays(mode, 0, corners)
  }

  return {
    draw({ spin, tilt, zoom, edges: hasEdges }) {
      if (gl.isContextLost()) return
      const width = Math.max(1, canvas.clientWidth)
      const height = Math.max(1, canvas.clientHeight)
      const ratio = Math.min(devicePixelRatio || 1, 2)
      const size = [Math.round(width * ratio), Math.round(height * ratio)] as const
      // Only set the size if it has changed, because setting it clears the canvas.
      if (canvas.width !== size[0]) canvas.width = size[0]
      if (canvas.height !== size[1]) canvas.height = size[1]
      gl.viewport(0, 0, canvas.width, canvas.height)
      gl.clearColor(0, 0, 0, 0)
      gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT)
      gl.enable(gl.DEPTH_TEST)
      gl.useProgram(program)
      gl.uniform2f(uniforms.angles, spin, tilt)
      // On a narrow canvas, make the model smaller, so that the corners of a cube don't stick out.
      const fittedScale = zoom * Math.min(1, width / height / MIN_ASPECT_RATIO)
      gl.uniform2f(uniforms.scale, (fittedScale * height) / width, fittedScale)
      // Move the model's surface back a little, so that its edges are drawn in front of it.
      gl.enable(gl.POLYGON_OFFSET_FILL)
      gl.polygonOffset(1, 1)
      drawVertexBuffer(surface, gl.TRIANGLES)
      gl.disable(gl.POLYGON_OFFSET_FILL)
      if (!hasEdges || surface.corners / 3 > MAX_WITH_EDGES) return
      edges ??= createVertexBuffer(getTriangleEdges(triangles))
      drawVertexBuffer(edges, gl.LINES)
    },
    dispose() {
      canvas.removeEventListener('webglcontextlost', handleContextLost)
      for (const stored of [surface, edges]) if (stored) gl.deleteBuffer(stored.buffer)
      gl.deleteProgram(program)
      // Browsers limit the number of WebGL contexts, so release this one immediately.
      gl.getExtension('WEBGL_lose_context')?.loseContext()
    },
  }
}

function buildShaderProgram(gl: WebGLRenderingContext): WebGLProgram {
  const program = gl.createProgram()
  for (const [type, source] of [
    [gl.VERTEX_SHADER, VERTEX_SHADER],
    [gl.FRAGMENT_SHADER, FRAGMENT_SHADER],
  ] as const) {
    const shader = gl.createShader(type)
    if (!shader) throw new Error('The 3D preview could not be started.')
    gl.shaderSource(shader, source)
    gl.compileShader(shader)
    gl.attachShader(program, shader)
    // Avoid a memory leak: mark the shader for deletion. It is deleted together with the program
    // that uses it.
    gl.deleteShader(shader)
  }
  gl.linkProgram(program)
  if (!gl.getProgramParameter(program, gl.LINK_STATUS))
    throw new Error(gl.getProgramInfoLog(program) ?? 'The 3D preview could not be started.')
  return program
}

/** Minimum ratio of the canvas's width to its height at which a 3D model fits from every angle. */
const MIN_ASPECT_RATIO = 1.1

const VERTEX_SHADER = `
attribute vec3 position;
attribute vec3 normal;
uniform vec2 angles;
uniform vec2 scale;
varying float shade;

vec3 turned(vec3 point) {
  float a = angles.x;
  float b = angles.y;
  vec3 spun = vec3(point.x * cos(a) - point.y * sin(a), point.x * sin(a) + point.y * cos(a), point.z);
  return vec3(spun.x, spun.z * cos(b) - spun.y * sin(b), spun.y * cos(b) + spun.z * sin(b));
}

void main() {
  vec3 place = turned(position);
  vec3 facing = turned(normal);
  float size = length(facing);
  shade = 0.32 + 0.68 * abs(dot(size > 0.0 ? facing / size : facing, normalize(vec3(-0.4, 0.7, 1.0))));
  gl_Position = vec4(place.xy * scale, -0.2 * place.z, 1.0);
}`

const FRAGMENT_SHADER = `
precision mediump float;
uniform float isEdge;
varying float shade;

void main() {
  vec3 color = isEdge > 0.5 ? vec3(0.18, 0.13, 0.24) : vec3(0.72, 0.48, 0.24) * shade;
  gl_FragColor = vec4(color, 1.0);
}`
