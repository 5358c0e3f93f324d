// Abrir, cambiar, soltar y quitar auditorías de esta compu.
import type { Escritorio } from '../../../escritorio/tipos.ts';
import { nucleo } from '../../comun/nucleo/puente.ts';
import type { AuditListEntry } from '../../comun/nucleo/registros.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';
import { type Anotar, aparte } from './aparte.ts';
import { avisar, type Estado } from './estado.ts';
import { crearLista } from './lista.ts';
import type { Registro } from './registro.ts';

/** Lo que un tema hace cuando cambia la auditoría abierta. */
export interface SigueAuditorias {
  /** En pantalla está otra, o ninguna. */
  enVista?(trabajo: string | null): unknown;
  /** Se abrió una; `otra` dice si no era la que ya estaba. Corre después de contestarle a la página. */
  abierta?(trabajo: string, otra: boolean): unknown;
  /** Se dejó de trabajar en ella; si se quitó de la compu, se detiene también lo que hacía. */
  cerrada?(trabajo: string, quitada: boolean): unknown;
}

interface Piezas {
  registro: Registro;
  estado: Estado;
  escritorio: Pick<Escritorio, 'elegirCarpeta'>;
  siguen: readonly SigueAuditorias[];
  /** El asistente de esa auditoría está trabajando. */
  trabaja?: (trabajo: string) => boolean;
  anotar: Anotar;
}

const SIN_ALTA =
  'Esa carpeta no es donde trabaja Varemo una auditoría: le falta su alta. Es la que lleva el nombre de la empresa.';
const BUSCA = 'Busca la carpeta donde Varemo trabaja esa auditoría';
const JUNTOS = 150;

export interface ListaDeAuditorias {
  actual: string | null;
  auditorias: AuditListEntry[];
}

/** La lista cambió: la página la pide otra vez. Varios cambios juntos son un solo aviso. */
export function crearAvisarAuditorias(estado: Estado): () => void {
  let reloj: NodeJS.Timeout | undefined;
  return () => {
    clearTimeout(reloj);
    reloj = setTimeout(() => avisar(estado, nucleo.alAuditorias), JUNTOS);
  };
}

export function crearAuditorias(piezas: Piezas) {
  const { registro, estado, escritorio, siguen, trabaja = () => false, anotar } = piezas;
  const { leerRegistro, cambiarRegistro, leerAlta } = registro;
  const armarLista = crearLista(leerAlta);

  const contar = (paso: (uno: SigueAuditorias) => unknown) => {
    for (const uno of siguen) void aparte(() => paso(uno), anotar);
  };

  /** Esta auditoría, o ninguna, es la abierta. */
  function ver(trabajo: string | null): void {
    estado.carpeta = trabajo;
    contar(uno => uno.enVista?.(trabajo));
  }

  function abrirAuditoria(carpeta: string): void {
    const trabajo = registro.carpetaAlcanzable(carpeta);
    cambiarRegistro(({ recientes }) => ({
      actual: trabajo,
      recientes: [trabajo, ...recientes.filter(r => r !== trabajo)],
    }));
    const otra = estado.carpeta !== trabajo;
    if (otra) ver(trabajo);
    setImmediate(() => contar(uno => uno.abierta?.(trabajo, otra)));
  }

  function quitarAuditoria(trabajo: string): void {
    cambiarRegistro(({ actual, recientes }) => ({
      actual: actual === trabajo ? null : actual,
      recientes: recientes.filter(r => r !== trabajo),
    }));
    contar(uno => uno.cerrada?.(trabajo, true));
    if (estado.carpeta === trabajo) ver(null);
  }

  const listaAuditorias = async (): Promise<ListaDeAuditorias> => ({
    auditorias: await armarLista(
      leerRegistro().recientes,
      trabajo => trabajo !== estado.carpeta && trabaja(trabajo),
    ),
    actual: estado.carpeta,
  });

  let cambios = 0;

  const respuestas: Respuestas<typeof nucleo> = {
    async auditoria() {
      const trabajo = estado.carpeta;
      return trabajo === null ? null : { trabajo, alta: await leerAlta(trabajo) };
    },
    auditorias: listaAuditorias,
    carpeta: () => estado.carpeta,

    async cambiarAuditoria(trabajo) {
      const pedida = ++cambios;
      const alta = await leerAlta(String(trabajo));
      // Mientras su carpeta contestaba, la persona pudo quitarla o escoger otra.
      const ok = alta !== null && pedida === cambios && leerRegistro().recientes.includes(trabajo);
      if (ok) abrirAuditoria(trabajo);
      return { ok };
    },

    quitarAuditoria(trabajo) {
      quitarAuditoria(trabajo);
      return listaAuditorias();
    },

    async abrirAuditoria(reemplaza) {
      const elegida = await escritorio
        .elegirCarpeta({ titulo: BUSCA, boton: 'Abrir' })
        .catch((error: Error) => error);
      if (elegida instanceof Error) return { ok: false, error: elegida.message };
      if (elegida === null) return { ok: false };
      const trabajo = registro.carpetaAlcanzable(elegida);
      if ((await leerAlta(trabajo)) === null) return { ok: false, error: SIN_ALTA };
      // La auditoría que se movió toma el lugar de la que ya no se encuentra.
      if (reemplaza && reemplaza !== trabajo && (await leerAlta(reemplaza)) === null)
        quitarAuditoria(reemplaza);
      abrirAuditoria(trabajo);
      return { ok: true };
    },

    soltarAuditoria() {
      const trabajo = estado.carpeta;
      cambiarRegistro(() => ({ actual: null }));
      if (trabajo !== null) contar(uno => uno.cerrada?.(trabajo, false));
      ver(null);
      return true;
    },
  };

  return {
    ver,
    abrirAuditoria,
    quitarAuditoria,
    respuestas,
  };
}

export type Auditorias = ReturnType<typeof crearAuditorias>;
