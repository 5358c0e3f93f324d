// Las fallas que el SAT suplente sabe tener. Se escogen al abrirlo o escribiendo su nombre mientras corre.
export const FALLAS = {
  bien: 'contesta como debe',
  'lento 3000': 'tarda esos milisegundos en contestar',
  ocupado: 'acepta lo que se le pide y nunca lo termina de preparar',
  cortado: 'se corta a media respuesta',
  cambiado: 'contesta una página en lugar de su servicio',
  'rechaza 304': 'dice que no, con ese código, a lo que se le pide',
  bomba: 'manda un paquete que se abre en muchísimo más de lo que pesa',
  vacio: 'dice cuántos comprobantes tiene y manda sus paquetes vacíos',
  callado: 'no dice cuántos comprobantes tiene y manda sus paquetes vacíos',
  repetido: 'manda varias veces el mismo comprobante',
  ajeno: 'manda comprobantes de otra empresa',
  desfasado: 'manda comprobantes de otro mes',
  incompleta: 'a su lista del 69-B le falta la mitad',
  'sin-sat': 'no contesta nada',
} as const;

export const esFalla = (texto: string): boolean =>
  Object.keys(FALLAS).some(una => una.split(' ')[0] === texto.split(' ')[0]);
