// Los pasos del socio: cada botón lo lleva a donde de verdad se hace, en la copia de una auditoría que lo espere.

import { irARevisar } from '../../../agenda/teespera/renderer/teespera.ts';
import { mostrar } from '../../../cimientos/marco/renderer/vistas.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { alPintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { enPantalla } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { plegar } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { SE_ESCRIBE } from '../../../cimientos/piezas/renderer/teclado/lugar.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { llevarA as llevarAlPaso } from '../../../compu/guia/renderer/lugares.ts';
import { PARTES } from '../../../despacho/cuenta/comun/partes.ts';
import { abrirCuentaEn } from '../../../despacho/cuenta/renderer/hoja.ts';
import { irADecidir } from '../../../dudas/correcciones/renderer/seccion.ts';
import { irAlPrimero } from '../../../dudas/pendientes/renderer/contestar.ts';
import { hayAsi } from '../../mirar/comun/por_decidir.ts';
import { losDeAsi } from '../../mirar/renderer/quien_firma.ts';
import { sonPendientes } from '../comun/pastillas.ts';
import type { CompuDeLaFila, CopiesTableRow } from '../comun/registros.ts';
import { abrirDespacho, abrirFila, abrirVistaDe, sigueEnLaLista } from './abrir.ts';
import { decirEnElDespacho } from './pintar.ts';

/** Donde puede haber un «Así»; empiezan plegadas. */
const CON_ASI = ['#lista-pendientes', '#lista-visitas', '#lista-de-equipo'];
const HASTA = 12;

const elAsi = (): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('#visor button[data-hace="asi-distancia"]')].find(
    enPantalla,
  );

/** Abre sólo donde está. */
function irAlAsi(): void {
  const aviso = $('#aviso-materialidad:not([hidden]) > .aviso-cabeza[aria-expanded="false"]');
  const secciones = CON_ASI.map(cual => $(cual)).filter(una => una !== null && !una.hidden);
  const abren = [
    (_: boolean) => aviso?.click(),
    ...secciones.map(una => (si: boolean) => plegar(una!, si)),
  ];
  for (const abrir of abren) {
    abrir(true);
    const suyo = elAsi();
    if (!suyo) {
      abrir(false);
      continue;
    }
    llevarA(suyo, { block: 'center' });
    return;
  }
  // Si son muchos, espera en su rubro.
  irAlPrimero(losDeAsi());
}

const antes = (filas: readonly CopiesTableRow[], es: (fila: CopiesTableRow) => boolean) =>
  filas.toSorted((una, otra) => Number(es(otra)) - Number(es(una)));

/** Sólo se mira si trae algo por decidir: ni cuenta como abierta ni deja viejo lo que cambió en ella. */
async function laQueTraeAsi(filas: readonly CopiesTableRow[]): Promise<CopiesTableRow | undefined> {
  document.body.classList.add('buscando-asi');
  try {
    return await laPrimera(filas);
  } finally {
    document.body.classList.remove('buscando-asi');
  }
}

const hayPorDecidir = ({ espera }: CopiesTableRow) =>
  espera.some(({ texto }) => texto.endsWith('para decidir'));

async function laPrimera(filas: readonly CopiesTableRow[]): Promise<CopiesTableRow | undefined> {
  for (const fila of antes(filas, hayPorDecidir)
    .filter(({ trabajo }) => !trabajo)
    .slice(0, HASTA)) {
    const { compus, ejercicio, empresa } = fila;
    const cual = { empresa, ejercicio, compu: compus[0]?.compu, buscar: true };
    const copia = await varemo.abrirVista(cual).catch(() => null);
    if (copia && hayAsi(copia)) return fila;
    if (!sigueEnLaLista()) return undefined;
  }
  return undefined;
}

/** La que vive en esta compu no tiene copia que mirar: sus pendientes se contestan en su panel. */
const hayPorContestarAqui = ({ trabajo, espera }: CopiesTableRow) =>
  trabajo !== null && espera.some(sonPendientes);

interface Paso {
  busca: (
    filas: readonly CopiesTableRow[],
  ) => CopiesTableRow | undefined | Promise<CopiesTableRow | undefined>;
  lleva: () => void;
  nada: string;
  /** Si sólo se hace en la copia de una de las compus que la llevan. */
  en?: (compu: CompuDeLaFila) => boolean;
}

const PASOS: Readonly<Record<string, Paso>> = {
  asi: {
    busca: async filas => (await laQueTraeAsi(filas)) ?? filas.find(hayPorContestarAqui),
    lleva: () => (soloVer ? irAlAsi() : llevarAlPaso('pendientes')),
    nada: 'Hoy nada espera tu “Así”: cuando el asistente recomiende algo en una auditoría, ahí sale su botón.',
  },
  aprobar: {
    busca: filas => filas.find(({ porAprobar }) => porAprobar > 0),
    lleva: irARevisar,
    nada: 'Hoy nada espera tu revisión: cuando haya, sale aquí, en su auditoría, con su pastilla “para revisar”.',
  },
  insistio: {
    busca: filas => filas.find(({ porAutorizar }) => porAutorizar > 0),
    en: ({ porAutorizar }) => porAutorizar > 0,
    lleva: irADecidir,
    nada: 'Hoy nadie insistió sin fundamento: cuando alguien lo haga, sale aquí, en su auditoría, con su pastilla “por autorizar”.',
  },
};

/** Lo que tarda en llegar el panel de una que se acaba de abrir. */
const LLEGA_MS = 10_000;
let porIr: { trabajo: Trabajo; lleva: () => void; hasta: number } | null = null;

alPintarVisor(ahora => {
  if (!porIr || ahora?.trabajo !== porIr.trabajo) return;
  const { lleva, hasta } = porIr;
  porIr = null;
  // A quien mientras se puso a escribir no se le quita de donde está.
  if (Date.now() < hasta && !document.activeElement?.matches(SE_ESCRIBE)) lleva();
});

export async function accionSocio(id: string): Promise<void> {
  mostrar('asistente');
  if (id === 'celular') {
    if (await abrirCuentaEn(PARTES.celular)) $('.celular-usar')?.focus({ preventScroll: true });
    return;
  }
  const { estado, sinRed, filas } = await abrirDespacho({ forzar: true });
  const paso = PASOS[id];
  if (!paso || !sigueEnLaLista()) return;
  // Un socio ve todas las del despacho, y sólo en las suyas decide.
  const suyas = antes(filas, ({ porqueClave }) => porqueClave !== null);
  const fila = await paso.busca(suyas.filter(({ error }) => !error));
  // Se fue a otra parte mientras se buscaba.
  if (!sigueEnLaLista()) return;
  if (!fila) {
    // Sin lo de hoy no se sabe si algo espera: la lista ya dice por qué no llegó.
    if (estado === 'ok' && !sinRed) decirEnElDespacho(paso.nada);
    return;
  }
  const donde = paso.en && fila.compus.find(paso.en);
  const enOtra = donde && !donde.estaCompu;
  if (!(await (enOtra ? abrirVistaDe(fila, donde.compu) : abrirFila(fila)))) return;
  // La copia ya se ve; de la que vive en esta compu, su panel viene en camino.
  const trabajo = enOtra ? null : fila.trabajo;
  if (trabajo === null || visor?.trabajo === trabajo) paso.lleva();
  else porIr = { trabajo, lleva: paso.lleva, hasta: Date.now() + LLEGA_MS };
}
