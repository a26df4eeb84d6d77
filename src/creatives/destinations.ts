import { fieldsOf, type Reader } from '../lib/read.ts'

/** Where copies can go: a list for each kind of place, in an answer that may be these lists itself. */
export const destinations =
  <Lists>(read: Reader<Lists>): Reader<Lists> =>
  (answer) =>
    read(fieldsOf(answer)['destinations'] ?? answer)
