// «Por instruir»: los papeles que Varemo todavía no sabe hacer, uno por uno o todos juntos.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { botonPedir, marcarPedidos } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { leerVisitas, vaEnLaFinal } from '../../../cimientos/panel/comun/visitas.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { noCorre } from '../../../cimientos/panel/renderer/encargo.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { preguntaDeTanda } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { tanda } from '../../../cimientos/preguntas/comun/tanda.ts';
import { papelesConEquipo } from '../../../equipo/entre_compus/renderer/papeles.ts';
import { llevaDeInstruir } from '../../../fila/tablero/renderer/lleva.ts';
import { instruirTodos } from '../comun/pedidos.ts';
import { esDeOtraCompu } from './abrir_de_otra.ts';
import { botonInstruir, claveDeInstruir } from './acciones.ts';
import { filaDeOtraCompu } from './de_otra.ts';
import { claveDePapel, renglonDePapel } from './renglon.ts';

const AGENTES = 3;

function fila(papel: Papel): HTMLElement {
  const rubro = nombreDeRubro(papel.rubro);
  return renglonDePapel({
    papel,
    rubro,
    botones: [
      !yaCerrada() && botonInstruir(papel),
      botonPlaticar(
        'Por instruir',
        papel.nombre,
        `rubro ${rubro}; ${papel.nota || 'no tiene instructivo'}`,
      ),
    ],
  });
}

const laTanda = (n: number) => ({
  n,
  verbo: 'Instruir',
  que: 'papeles por instruir',
  agentes: AGENTES,
  porPapel: llevaDeInstruir()?.pct,
  porPapelCinco: llevaDeInstruir()?.cinco,
});

interface Juntos {
  papeles: readonly Papel[];
  costo: string;
}

function botonTodos({ papeles, costo }: Juntos): HTMLElement {
  const n = papeles.length;
  const texto = `Instruir los ${n}`;
  const pedido = instruirTodos(papeles, nombreDeRubro);
  const caja = nodo('div', 'fila-lista');
  // Mientras se instruyen van saliendo de la lista: los que quedan ya están pedidos.
  const todos = botonPedir(texto, 'instruir-todos', {
    ...pedido,
    alPedir: en => marcarPedidos(en, papeles.map(claveDeInstruir)),
    clase: 'boton-acento',
    pregunta: () => preguntaDeTanda(laTanda(n), { boton: texto, visible: pedido.visible }),
    en: caja,
  });
  return con(caja, con(nodo('div', 'bloque-botones'), todos, nodo('span', 'lleva', costo)));
}

export const pintores: readonly Pintor[] = [
  {
    de: ['avance', 'equipo', 'correcciones', 'tablero', 'fechas', 'auditable'],
    pintar({ avance, tablero }) {
      const todas = papelesConEquipo().filter(({ estado }) => estado === 'por_instruir');
      const papeles = todas.filter(papel => !esDeOtraCompu(papel));
      const sinHacerse = yaCerrada() || todas.every(noCorre);
      ponerCuenta($('#cuenta-instruir'), todas.length, sinHacerse ? '' : 'warn');
      pintarSeccion('#lista-instruir', todas.length > 0, () => {
        const [hacer, los] = todas.length === 1 ? ['hacerlo', 'Lo'] : ['hacerlos', 'Los'];
        const instruir = yaCerrada()
          ? ''
          : todas.every(noCorre)
            ? 'El socio que firma no aceptó el encargo: mientras siga así, no se instruyen.'
            : soloVer
              ? `${los} pide instruir la compu que la lleva.`
              : 'Instruir uno es escribir su instructivo y probarlo: lo hacen tres asistentes, a fondo.';
        ponerTexto($('#instruir-nota')!, `Varemo todavía no sabe ${hacer}. ${instruir}`.trim());
        const visitas = leerVisitas(avance?.visitas);
        const despues = (papel: Papel) => Number(vaEnLaFinal(visitas, papel));
        const todos = papeles
          .filter(papel => !noCorre(papel))
          .toSorted((a, b) => despues(a) - despues(b));
        const juntos = $('#instruir-todos')!;
        const { costo } = tanda({
          ...laTanda(todos.length),
          siempre: true,
          porUso: tablero?.porUso,
        })!;
        const van = todos.length > 1 && !yaCerrada() && !soloVer;
        ponerOculto(juntos, !van);
        ponerFilas(juntos, van ? [{ papeles: todos, costo }] : [], {
          clave: () => 'todos',
          fila: botonTodos,
        });
        return ponerLista(
          $('#instruir-filas')!,
          [...papeles, ...todas.filter(esDeOtraCompu)],
          {
            con: [avance?.rubros, yaCerrada()],
            clave: claveDePapel,
            fila: papel => (esDeOtraCompu(papel) ? filaDeOtraCompu(papel) : fila(papel)),
          },
          'lista-instruir',
        );
      });
    },
  },
];
