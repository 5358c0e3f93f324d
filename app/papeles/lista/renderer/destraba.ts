// «Lo que más destraba»: lo que falta, primero lo que vence pronto y lo que detiene más papeles, cada cosa
// con su salida.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import {
  esperaLaFinal,
  fechaVisitaDe,
  leerVisitas,
} from '../../../cimientos/panel/comun/visitas.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { estadoVisto } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { noCorre } from '../../../cimientos/panel/renderer/encargo.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  $,
  boton,
  con,
  nodo,
  type Quiza,
  talCual,
} from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { enumerarCompus } from '../../../cimientos/texto/comun/enumerar.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import type { PapelConEquipo } from '../../../equipo/entre_compus/comun/papeles.ts';
import { papelesConEquipo } from '../../../equipo/entre_compus/renderer/papeles.ts';
import { destraba, type LoQueDetiene } from '../comun/destraba.ts';
import { cuentaLlegadas } from '../comun/llegadas.ts';
import { enLista } from '../comun/pedidos.ts';
import { pastillaVence } from '../comun/vence.ts';
import { esDeOtraCompu } from './abrir_de_otra.ts';
import { botonAdelantar, botonAdelantarlos, botonAlCliente } from './acciones.ts';
import { irASuRenglon } from './en_su_lista.ts';
import { alCliente } from './falta.ts';
import { botonAbrirLlegada, botonLlegada, pastillaDeLlegada, renglonLlegada } from './llegada.ts';

/**
 * `primero` is set in `pintar` from the position after `destraba` has put the groups in order:
 * only index 0 gets it. It decides which button stands out, so at most one group claims the
 * accent.
 */
interface Grupo extends LoQueDetiene {
  primero: boolean;
}

/** Lo que lleva sólo otra compu se le pide a ella, desde su lista. */
function verEnSuLista({ tipo, papeles, primero }: Grupo): HTMLElement {
  // Anything that isn't `instruir`, including what waits for the final visit, is looked up in “Les
  // falta”.
  const lista = tipo === 'instruir' ? '#lista-instruir' : '#lista-falta';
  // Goes to the first paper even when the label is plural, and needs a group with at least one.
  return boton(
    `${primero ? 'boton-acento' : 'boton-vidrio'} ver`,
    papeles.length === 1 ? 'Verlo' : 'Verlos',
    () => irASuRenglon(lista, papeles[0]!),
  );
}

/**
 * `deAqui` is the part of the group that this computer holds, and the actions apply only to it: of
 * three papers with one elsewhere, two are asked for. The empty case must be decided first,
 * because the branches below act on `papeles` and one reads its first element.
 */
function botonesDe(grupo: Grupo, deAqui: readonly Papel[]): Quiza<Node>[] {
  const { tipo, llegada, nota, primero } = grupo;
  const papeles = deAqui;
  const clave = `destraba-${grupo.clave}`;
  if (papeles.length === 0) return [verEnSuLista(grupo)];
  if (tipo === 'instruir')
    return [
      boton('boton-vidrio', papeles.length === 1 ? 'Verlo' : 'Verlos', () =>
        irASeccion('#lista-instruir'),
      ),
    ];
  // One paper is brought forward with its own button; several share one, which gets the group's
  // key.
  if (tipo === 'final')
    return [
      boton('boton-vidrio ver', 'Ver la visita', () => irASeccion('#lista-visitas')),
      papeles.length === 1 ? botonAdelantar(papeles[0]!) : botonAdelantarlos(papeles, clave),
    ];
  // If the arrival is marked `ya`, the client is no longer asked for it. Without any arrival the
  // optional access gives undefined and the button stays, as long as the note is something for the
  // client.
  return [
    botonAbrirLlegada(llegada),
    botonLlegada(papeles, llegada, { tarjeta: `${clave}-llego`, principal: primero }),
    alCliente(nota) && !llegada?.ya && botonAlCliente(papeles, `${clave}-cliente`),
  ];
}

/**
 * Gives an empty string for a paper of this computer, so callers can join it without checking;
 * `antes` is the separator, and only appears when there is a name after it.
 */
const enOtra = ({ suyo }: PapelConEquipo, antes: string) =>
  suyo ? `${antes}en ${suyo.deOtra.compuDe}` : '';

function quienLosLleva(papeles: readonly PapelConEquipo[]): HTMLElement {
  const de = papeles.flatMap(({ suyo }) => suyo?.deOtra ?? []);
  // Deduplicated by the computer's identifier, not by its name. Two papers on one computer give
  // “Los lleva”; on two computers, “Los llevan”, even if both had the same name.
  const compus = [...new Map(de.map(una => [una.compu, una.compuDe])).values()];
  const lleva =
    papeles.length === 1 ? 'Lo lleva' : compus.length === 1 ? 'Los lleva' : 'Los llevan';
  const pide = papeles.length === 1 ? 'se le pide' : 'se les pide';
  // Quien sólo los ve no le pide nada a otra compu.
  const seLePide = papeles.some(({ suyo }) => suyo?.soloVer === false);
  // The comparison with false is strict in `seLePide`, so a paper without `suyo`, which gives
  // undefined, doesn't count as one that can be asked for.
  const como = seLePide ? `: desde su lista ${pide} a su compu` : '';
  return nodo('p', 'nota', `${lleva} ${enumerarCompus(compus)}${como}.`);
}

function fila(grupo: Grupo): HTMLElement {
  const { titulo, detiene, vence, llegada } = grupo;
  const papeles: readonly PapelConEquipo[] = grupo.papeles;
  // Splits by who holds the paper, but the list and the count under “Cuáles” use all of them; only
  // the actions are limited to these.
  const deAqui = papeles.filter(papel => !esDeOtraCompu(papel));
  const cuales = papeles.map(papel =>
    con(
      nodo('li'),
      talCual(papel.nombre),
      ` · ${nombreDeRubro(papel.rubro)}`,
      talCual(enOtra(papel, ' · ')),
    ),
  );
  // El asistente también sabe cuáles no son de esta compu.
  const enSuCompu = papeles.map(uno => ({ ...uno, rubro: `${uno.rubro}${enOtra(uno, ', ')}` }));
  // Built from copies whose rubro carries the computer, so the papers themselves keep the rubro
  // that the rest of the row uses.
  const contexto = `${detiene.toLowerCase()}: ${enLista(enSuCompu)}`;
  // The arrival names another person only when no paper in the group is from here, and then takes
  // the name from the first one. `quienLosLleva` follows the same condition.
  return con(
    nodo('div', 'fila-lista fila-papel'),
    renglonTitulo(
      nodo('span', 'nombre-papel anotado', titulo),
      pastillas([
        { tono: 'warn', texto: detiene },
        pastillaDeLlegada(llegada),
        vence !== null && pastillaVence(vence),
      ]),
    ),
    llegada &&
      renglonLlegada(llegada, deAqui.length > 0 ? undefined : papeles[0]!.suyo?.deOtra.quien),
    con(
      nodo('details', 'cuales'),
      nodo('summary', '', `Cuáles · ${papeles.length}`),
      con(nodo('ul'), ...cuales),
    ),
    deAqui.length === 0 && quienLosLleva(papeles),
    con(
      nodo('div', 'bloque-botones'),
      ...botonesDe(grupo, deAqui),
      botonPlaticar('Lo que más destraba', titulo, contexto),
    ),
  );
}

export const pintores: readonly Pintor[] = [
  {
    de: [
      'avance',
      'confirmaEspera',
      'equipo',
      'correcciones',
      'pareceDeOtras',
      'fechas',
      'auditable',
    ],
    pintar({ avance, confirmaEspera }) {
      const visitas = leerVisitas(avance?.visitas);
      // Lo que sólo espera la final no vence con la preliminar, aunque el plan no lo nombre.
      const enLaFinal = visitas && { ...visitas, abierta: 'final' as const };
      // Lo que otra compu ya terminó no detiene a nadie; lo que no se va a hacer, tampoco.
      const papeles = papelesConEquipo().filter(
        papel => estadoVisto(papel) === papel.estado && !noCorre(papel),
      );
      const grupos = destraba(papeles, {
        visitas,
        // A paper that waits for the final visit is dated with the copy whose open visit is
        // `final`, even while the preliminary one is open. Without visits both values are empty
        // and the choice makes no difference.
        fechaDe: papel => fechaVisitaDe(esperaLaFinal(papel) ? enLaFinal : visitas, papel),
      }).map((grupo, i): Grupo => ({ ...grupo, primero: i === 0 }));
      // Counted over the groups, not the papers: an arrival that serves three papers of one group
      // enters once.
      const llegadas = cuentaLlegadas(grupos.map(({ llegada }) => llegada));
      // The count is set before deciding whether the section is shown, so it is also updated on a
      // closed file or in a copy.
      ponerCuenta($('#cuenta-destraba'), grupos.length, 'warn', llegadas);
      // En una copia no hay nada que pedir desde aquí: lo que espera cada papel ya lo dice su lista.
      const seDestraba = grupos.length > 0 && !yaCerrada() && !soloVer;
      // Each row is identified by its group's `clave`, the same value that forms the keys of its
      // cards, so two groups must not share one.
      pintarSeccion('#lista-destraba', seDestraba, () =>
        ponerLista(
          $('#destraba-filas')!,
          grupos,
          // Lo que vence cambia de color con el día.
          { con: [avance?.rubros, confirmaEspera, hoyIso()], clave: ({ clave }) => clave, fila },
          'destraba',
        ),
      );
    },
  },
];
