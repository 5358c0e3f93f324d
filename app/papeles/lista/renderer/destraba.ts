// «Lo que más destraba»: lo que falta, primero lo que vence pronto y lo que detiene más papeles, cada cosa
// con su salida.

import { fechaVisitaDe, leerVisitas, vaEnLaFinal } from '../../../agenda/visitas/comun/plan.ts';
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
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
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import { destraba, type LoQueDetiene } from '../comun/destraba.ts';
import { cuentaLlegadas } from '../comun/llegadas.ts';
import { enLista } from '../comun/pedidos.ts';
import { pastillaVence } from '../comun/vence.ts';
import { botonAdelantarlos, botonAlCliente } from './acciones.ts';
import { alCliente } from './falta.ts';
import { botonAbrirLlegada, botonLlegada, pastillaDeLlegada, renglonLlegada } from './llegada.ts';

interface Grupo extends LoQueDetiene {
  primero: boolean;
}

const claveDe = ({ tipo, que, llegada }: LoQueDetiene) =>
  `${tipo}-${plano(que)}-${llegada?.archivo ?? ''}`;

function botonesDe(grupo: Grupo): Quiza<Node>[] {
  const { tipo, papeles, llegada, nota, primero } = grupo;
  const clave = `destraba-${claveDe(grupo)}`;
  if (tipo === 'instruir')
    return [boton('boton-vidrio', 'Verlos', () => irASeccion('#lista-instruir'))];
  if (tipo === 'final')
    return [
      boton('boton-vidrio', 'Ver la visita', () => irASeccion('#lista-visitas')),
      botonAdelantarlos(papeles, clave),
    ];
  return [
    botonAbrirLlegada(llegada),
    botonLlegada(papeles, llegada, { clave: `${clave}-llego`, principal: primero }),
    alCliente(nota) && !llegada?.ya && botonAlCliente(papeles, `${clave}-cliente`),
  ];
}

function fila(grupo: Grupo): HTMLElement {
  const { titulo, detiene, vence, llegada, papeles } = grupo;
  const cuales = papeles.map(({ nombre, rubro }) =>
    con(nodo('li'), talCual(nombre), ` · ${nombreDeRubro(rubro)}`),
  );
  const contexto = `${detiene.toLowerCase()}: ${enLista(papeles)}`;
  return con(
    nodo('div', 'fila-lista fila-papel'),
    renglonTitulo(
      nodo('span', 'nombre-papel', titulo),
      pastillas([
        { tono: 'warn', texto: detiene },
        pastillaDeLlegada(llegada),
        vence !== null && pastillaVence(vence),
      ]),
    ),
    llegada && renglonLlegada(llegada),
    con(
      nodo('details', 'cuales'),
      nodo('summary', '', `Cuáles · ${papeles.length}`),
      con(nodo('ul'), ...cuales),
    ),
    con(
      nodo('div', 'bloque-botones'),
      ...botonesDe(grupo),
      botonPlaticar('Lo que más destraba', titulo, contexto),
    ),
  );
}

export const pintores: readonly Pintor[] = [
  {
    de: ['avance', 'confirmaEspera'],
    pintar({ avance, confirmaEspera }) {
      const visitas = leerVisitas(avance?.visitas);
      const grupos = destraba(avance?.papeles ?? [], {
        final: papel => vaEnLaFinal(visitas, papel),
        fechaDe: papel => fechaVisitaDe(visitas, papel),
      }).map((grupo, i): Grupo => ({ ...grupo, primero: i === 0 }));
      const llegadas = cuentaLlegadas(grupos.map(({ llegada }) => llegada));
      ponerCuenta($('#cuenta-destraba'), grupos.length, 'warn', llegadas);
      pintarSeccion('#lista-destraba', grupos.length > 0, () =>
        ponerLista(
          $('#destraba-filas')!,
          grupos,
          // Lo que vence cambia de color con el día.
          { con: [avance?.rubros, confirmaEspera, hoyIso()], clave: claveDe, fila },
          'destraba',
        ),
      );
    },
  },
];
