// Lo que se dice de la versión de Claude Code: qué pasó, en palabras, y lo único que queda por hacer.
import type { Revisada } from './rango.ts';

export type QueHacer = 'actualizar' | 'volver';
export type AccionDeTarjeta = 'luego' | 'terminal' | 'volver' | 'entendido';

export interface BotonDeTarjeta {
  accion: AccionDeTarjeta;
  texto: string;
  principal?: true;
}

export interface ClaudeCodeCard {
  /** El caso y sus versiones: una tarjeta cerrada se recuerda por ella. */
  clave: string;
  tono: 'rojo' | 'amarillo' | 'azul' | 'verde';
  titulo: string;
  texto: string;
  /** Lo que corre la ventana que abre su botón. */
  que?: QueHacer;
  orden?: string;
  botones: readonly BotonDeTarjeta[];
}

export type Caso =
  'no_subio' | 'en_terminal' | 'al_dia' | 'mala' | 'volviendo' | 'no_volvio' | 'volvio';

/** Cómo se instaló, y si trabaja dentro de Linux en Windows. */
export interface ComoEsta {
  windows: boolean;
  distro: string;
  instalacion: 'nativa' | 'homebrew';
}

const DISTRO_SENCILLA = /^[\w.-]+$/;

/** La orden que se corre en una terminal, o null si no la hay. */
export function orden(
  que: QueHacer,
  { windows, distro, instalacion, version }: ComoEsta & { version?: string | null },
): string | null {
  if (instalacion === 'homebrew') return que === 'actualizar' ? 'brew upgrade claude-code' : null;
  if (que === 'volver' && !version) return null;
  const suya = `~/.local/bin/claude ${que === 'volver' ? `install ${version}` : 'update'}`;
  if (!windows) return suya;
  const cual = DISTRO_SENCILLA.test(distro) ? distro : `'${distro.replaceAll("'", "''")}'`;
  return `wsl -d ${cual} --exec /bin/bash -lc '${suya}'`;
}

const LUEGO: BotonDeTarjeta = { accion: 'luego', texto: 'Más tarde' };
const ENTENDIDO: BotonDeTarjeta = { accion: 'entendido', texto: 'Entendido', principal: true };
const principal = (accion: AccionDeTarjeta, texto: string): BotonDeTarjeta => ({
  accion,
  texto,
  principal: true,
});

export function tarjeta(caso: Caso, r: Revisada, como: ComoEsta): ClaudeCodeCard {
  const { version, minima, probada } = r;
  const { windows, instalacion } = como;
  const donde = windows ? 'PowerShell' : 'la Terminal';
  const alTerminar = windows
    ? 'sólo mírala; se cierra sola al terminar.'
    : 'sólo mírala y, cuando diga “Listo”, ciérrala.';
  const conOrden = (que: QueHacer) => {
    const suya = orden(que, { ...como, version: probada });
    return { que, ...(suya && { orden: suya }) };
  };
  switch (caso) {
    case 'no_subio': {
      const intento =
        instalacion === 'homebrew'
          ? 'Tu Claude Code se instaló con Homebrew, así que Varemo no lo cambia solo.'
          : 'Varemo intentó ponerlo al día y no pudo.';
      return {
        clave: `no_subio:${version}>${minima}`,
        tono: 'rojo',
        titulo: 'Claude Code necesita ponerse al día',
        texto: `Tu compu tiene Claude Code ${version} y Varemo necesita la ${minima} o una más nueva. ${intento} Con el botón se abre ${donde} y se pone al día ahí: ${alTerminar}`,
        ...conOrden('actualizar'),
        botones: [LUEGO, principal('terminal', `Ponerlo al día en ${donde}`)],
      };
    }
    case 'en_terminal':
      return {
        clave: `en_terminal:${version}`,
        tono: 'azul',
        titulo: `Poniendo al día Claude Code en ${donde}…`,
        texto: windows
          ? 'Mira la ventana que se abrió: tarda un minuto y se cierra sola. Si se queda abierta, algo falló: lee ahí por qué y ciérrala con Enter. Varemo te avisa aquí.'
          : 'Mira la ventana que se abrió: tarda un minuto. Cuando diga “Listo”, ciérrala; si dice que no se pudo, lee ahí por qué. Varemo te avisa aquí.',
        botones: [],
      };
    case 'al_dia':
      return {
        clave: `al_dia:${version}`,
        tono: 'verde',
        titulo: `Ya tienes Claude Code ${version}`,
        texto: `${windows ? 'La ventana de PowerShell se cierra sola.' : 'Ya puedes cerrar la ventana de la Terminal.'} Lo que Varemo empiece desde ahora usa ésta.`,
        botones: [ENTENDIDO],
      };
    case 'mala': {
      const puedeVolver = probada !== null && instalacion === 'nativa';
      return {
        // Haber entendido que no había a cuál volver no calla a la que ya lo ofrece.
        clave: `mala:${version}${puedeVolver ? `>${probada}` : ''}`,
        tono: 'amarillo',
        titulo: `Claude Code ${version} falla con Varemo`,
        texto: `Esta versión tiene una falla conocida con Varemo. ${
          puedeVolver
            ? `Cambia a la ${probada}, la que probamos: tarda un minuto, y tus papeles y tu cuenta no cambian.`
            : 'Se arregla con la siguiente: mientras, si algo no sale, intenta otra vez más tarde.'
        }`,
        botones: puedeVolver ? [LUEGO, principal('volver', 'Volver a la probada')] : [ENTENDIDO],
      };
    }
    case 'volviendo':
      return {
        clave: `volviendo:${probada}`,
        tono: 'azul',
        titulo: `Volviendo a Claude Code ${probada}…`,
        texto:
          'Tarda un minuto. Puedes seguir trabajando: lo que corre termina con la versión con que empezó.',
        botones: [],
      };
    case 'no_volvio':
      return {
        clave: `no_volvio:${version}>${probada}`,
        tono: 'rojo',
        titulo: `No se pudo volver a Claude Code ${probada}`,
        texto: `Varemo lo intentó y no pudo. Con el botón se abre ${donde} y se cambia ahí: ${alTerminar}`,
        ...conOrden('volver'),
        botones: [LUEGO, principal('terminal', `Hacerlo en ${donde}`)],
      };
    case 'volvio':
      return {
        clave: `volvio:${version}`,
        tono: 'verde',
        titulo: `Ya tienes Claude Code ${version}, la probada`,
        texto:
          'Varemo no la vuelve a cambiar mientras la nueva tenga la falla: cuando salga el arreglo, se pone al día sola.',
        botones: [ENTENDIDO],
      };
  }
}

/** Cuándo se cerró cada una; con `luego` regresa al día siguiente. */
export type Vistas = Readonly<Record<string, { cuando: string; luego?: string }>>;

const UN_DIA = 86_400_000;

export function toca(clave: string, vistas: Vistas, ahora: number): boolean {
  const vista = Object.hasOwn(vistas, clave) ? vistas[clave] : undefined;
  if (!vista) return true;
  return vista.luego !== undefined && ahora - Date.parse(vista.luego) >= UN_DIA;
}
