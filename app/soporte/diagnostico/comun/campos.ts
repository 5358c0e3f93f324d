// Lo que puede llevar un diagnóstico, en su orden y con el nombre con que lo lee la persona.
import type { Origen } from './registros.ts';

export const CAMPOS = {
  varemo: 'Versión de Varemo',
  sistema: 'Sistema',
  memoria: 'Memoria',
  espacio: 'Espacio libre',
  compu: '¿Mi compu sirve?',
  virtualizacion: 'Virtualización',
  procesador: 'Procesador',
  modelo: 'Compu',
  linux: 'Linux',
  wsl: 'WSL',
  python: 'Python',
  claude: 'Claude Code',
  de: 'De la versión',
  a: 'A la versión',
  paso: 'Paso',
  por: 'Cuándo',
  codigo: 'Código',
  mensaje: 'Mensaje',
  canal: 'Canal',
  motivo: 'Qué pasó',
  parte: 'La parte',
  salida: 'Código de salida',
  rubro: 'Rubro',
  papel: 'Papel',
  ia: 'Modelo de Claude',
  abierta: 'Llevaba abierta',
  ultima: 'Lo último que se supo',
  cierres: 'Por qué se cerró',
} as const;
/** Los renglones que caben de cada lista, y lo largo de cada uno. */
export const TOPE = {
  preparar: 200,
  app: 40,
  actualizador: 120,
  shipit: 60,
  corrida: 40,
  largo: 300,
};

export const ORIGENES: Readonly<Record<Origen, string>> = {
  preparar: 'Preparando tu compu',
  instalar: 'Instalar Claude Code',
  comentario: 'Reportar un error',
  copias: 'Las copias de las auditorías',
  respaldo: 'El respaldo de esta compu',
  actualizacion: 'Actualizar Varemo',
  cierre: 'Varemo se cerró de golpe',
  parte: 'Una parte de Varemo se cerró',
  papel: 'Un papel no pudo terminar',
  asistente: 'Una falla que encontró el asistente',
};

export const origenDe = (valor: unknown): Origen =>
  typeof valor === 'string' && Object.hasOwn(ORIGENES, valor) ? (valor as Origen) : 'comentario';

/** Lo manda la persona con un botón; los demás, la aplicación sola. */
export const aMano = (origen: unknown): boolean =>
  ['preparar', 'instalar', 'comentario', 'copias', 'respaldo'].includes(String(origen));
