// «Les falta»: qué espera cada papel, si parece que ya llegó y cómo conseguirlo. Los que esperan lo mismo
// van juntos.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { esperaLaFinal } from '../../../cimientos/panel/comun/visitas.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { noCorre } from '../../../cimientos/panel/renderer/encargo.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  filaPlegable,
  ponerCuenta,
  ponerLista,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { platicar } from '../../../dudas/platicas/renderer/platicar.ts';
import type { PapelConEquipo } from '../../../equipo/entre_compus/comun/papeles.ts';
import { papelesConEquipo } from '../../../equipo/entre_compus/renderer/papeles.ts';
import { esDecision, notaRepiteLoQueFalta, queFalta, seLePideAlCliente } from '../comun/falta.ts';
import { claveDeIguales, cuentaLlegadas, llegada, losIguales } from '../comun/llegadas.ts';
import { enLista } from '../comun/pedidos.ts';
import { esDeOtraCompu } from './abrir_de_otra.ts';
import { botonAdelantar, botonAdelantarlos, botonAlCliente } from './acciones.ts';
import { filaDeOtraCompu } from './de_otra.ts';
import { botonAbrirLlegada, botonLlegada, pastillaDeLlegada, renglonLlegada } from './llegada.ts';
import { claveDePapel, renglonDePapel } from './renglon.ts';

const OCHO = 8;
const DONDE = 'Les falta';
const ASI_SE_CERRO = 'Lo que le faltaba a cada uno cuando se cerró el legajo.';

const botonAclarar = (papel: Papel): Quiza<HTMLElement> =>
  !yaCerrada() && boton('boton-vidrio', 'Aclarar', () => platicar({ papel }));

const botonPlaticarFalta = ({ nombre, nota, rubro }: Papel): HTMLElement =>
  botonPlaticar(DONDE, nombre, `rubro ${nombreDeRubro(rubro)}; le falta: ${nota || 'sin nota'}`);

export const alCliente = (nota?: string): boolean => seLePideAlCliente(nota) && !esDecision(nota);

/** Lo que se le pide al asistente: con el legajo cerrado ya no se ofrece. */
const losQuePiden = (cuales: () => Quiza<HTMLElement>[]) => (yaCerrada() ? [] : cuales());

function filaSola(papel: Papel): HTMLElement {
  const { nota } = papel;
  const rubro = nombreDeRubro(papel.rubro);
  const suya = llegada(papel);
  const clave = claveDePapel(papel);
  return renglonDePapel({
    papel,
    rubro,
    estado: [pastillaDeLlegada(suya)],
    dentro: [suya && renglonLlegada(suya)],
    botones: [
      botonAbrirLlegada(suya),
      ...losQuePiden(() => [
        esperaLaFinal(papel)
          ? botonAdelantar(papel)
          : botonLlegada([papel], suya, { tarjeta: `llego-${clave}` }),
        alCliente(nota) && !suya?.ya && botonAlCliente([papel], `cliente-${clave}`),
      ]),
      botonAclarar(papel),
      botonPlaticarFalta(papel),
    ],
  });
}

/** Uno de un grupo: lo que comparten ya lo dice su tarjeta. */
const filaDeGrupo = (papel: Papel): HTMLElement =>
  renglonDePapel({
    papel,
    rubro: nombreDeRubro(papel.rubro),
    nota: null,
    botones: [
      ...losQuePiden(() => [esperaLaFinal(papel) && botonAdelantar(papel)]),
      botonAclarar(papel),
      botonPlaticarFalta(papel),
    ],
  });

function grupoIgual(papeles: readonly Papel[]): HTMLElement {
  const [primero] = papeles as [Papel, ...Papel[]];
  const { nota } = primero;
  const que = queFalta(nota);
  const suya = llegada(primero);
  // Dos grupos pueden esperar casi lo mismo: los distingue lo mismo que los juntó.
  const clave = claveDeIguales(primero);
  const llego = pastillaDeLlegada(suya);
  const filas = nodo('div', 'filas');
  // Ya en su lugar: su «Ver más» está desde que se pinta, para quien llega a uno de ellos.
  const lista = con(nodo('div', 'lista-de-grupo'), filas);
  ponerLista(filas, papeles, { clave: claveDePapel, fila: filaDeGrupo }, `iguales-${clave}`);
  const botones = esperaLaFinal(primero)
    ? [
        boton('boton-vidrio ver', 'Ver la visita', () => irASeccion('#lista-visitas')),
        ...losQuePiden(() => [botonAdelantarlos(papeles, `adelantarlos-${clave}`)]),
      ]
    : [
        botonAbrirLlegada(suya),
        ...losQuePiden(() => [
          botonLlegada(papeles, suya, { tarjeta: `llego-${clave}` }),
          alCliente(nota) && !suya?.ya && botonAlCliente(papeles, `cliente-${clave}`),
        ]),
      ];
  return filaPlegable(
    `iguales-${clave}`,
    `Esperan ${que}`,
    pastillas([{ tono: '', texto: `${papeles.length} papeles` }, llego]),
    [
      suya && renglonLlegada(suya),
      nota && !notaRepiteLoQueFalta(nota, que) && nodo('p', 'nota-papel anotado', nota),
      // Lo que se pregunta de todos sale aquí, no al final de su lista.
      con(
        nodo('div', 'del-grupo'),
        con(
          nodo('div', 'bloque-botones'),
          ...botones,
          botonPlaticar(DONDE, `Los que esperan ${que}`, `esperan ${que}: ${enLista(papeles)}`),
        ),
      ),
      lista,
    ],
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
      const papeles = papelesConEquipo().filter(({ estado }) => estado === 'espera');
      const deOtras = papeles.filter(esDeOtraCompu);
      const deAqui = papeles.filter(papel => !esDeOtraCompu(papel));
      ponerCuenta(
        $('#cuenta-falta'),
        papeles.length,
        yaCerrada() || papeles.every(noCorre) ? '' : 'warn',
        cuentaLlegadas(papeles.map(llegada)),
      );
      pintarSeccion('#lista-falta', papeles.length > 0, () => {
        // Un auxiliar no aclara los que lleva otra compu.
        const seAclara = papeles.some(uno => !esDeOtraCompu(uno) || uno.suyo.puedo.aclarar);
        const luego = soloVer
          ? ' Lo aclara la compu que la lleva.'
          : seAclara
            ? ' Si ya lo subiste o es otro archivo, acláralo.'
            : '';
        ponerTexto(
          $('#falta-nota')!,
          yaCerrada() ? ASI_SE_CERRO : `Lo que necesita cada uno.${luego}`,
        );
        return ponerLista(
          $('#falta-filas')!,
          [...losIguales(deAqui), ...deOtras.map(uno => [uno])],
          {
            con: [avance?.rubros, confirmaEspera, yaCerrada()],
            clave: grupo => claveDePapel(grupo[0]!),
            fila(grupo: readonly PapelConEquipo[]) {
              const [papel] = grupo as [PapelConEquipo];
              if (esDeOtraCompu(papel)) return filaDeOtraCompu(papel);
              return grupo.length > 1 ? grupoIgual(grupo) : filaSola(papel);
            },
          },
          'lista-falta',
          OCHO,
        );
      });
    },
  },
];
