// «Por instruir»: los papeles que Varemo todavía no sabe hacer, uno por uno o todos juntos.

import type { Papel } from '../../comun/panel/avance.ts';
import { instruirTodos } from '../../comun/papeles/pedidos.ts';
import { preguntaTanda } from '../../comun/preguntas/pregunta.ts';
import { leerVisitas, vaEnLaFinal } from '../../comun/visitas/plan.ts';
import { botonPedir } from '../chat/pedidos/pedir.ts';
import { pintarSeccion } from '../panel/seccion.ts';
import type { Pintor } from '../panel/visor.ts';
import { ponerOculto } from '../piezas/comunes.ts';
import { ponerFilas } from '../piezas/filas_vivas.ts';
import { $, con, nodo } from '../piezas/nodo.ts';
import { ponerCuenta, ponerLista } from '../piezas/pliegues/pliegues.ts';
import { vecinos } from '../piezas/vecinos.ts';
import { llevaDeInstruir } from '../tablero/lleva.ts';
import { botonInstruir } from './acciones.ts';
import { botonPlaticar, claveDePapel, nombreDeRubro, renglonDePapel } from './renglon.ts';

const AGENTES = 3;

function fila(papel: Papel): HTMLElement {
  const rubro = nombreDeRubro(papel.rubro);
  return renglonDePapel({
    papel,
    rubro,
    botones: [
      botonInstruir(papel),
      botonPlaticar(
        'Por instruir',
        papel.nombre,
        `rubro ${rubro}; ${papel.nota || 'no tiene instructivo'}`,
      ),
    ],
  });
}

function botonTodos(papeles: readonly Papel[]): HTMLElement {
  const n = papeles.length;
  const texto = `Instruir los ${n}`;
  const pedido = instruirTodos(papeles, nombreDeRubro);
  const caja = nodo('div', 'fila-lista');
  return con(
    caja,
    botonPedir(texto, `instruir-todos-${n}`, {
      ...pedido,
      clase: 'boton-acento',
      pregunta: () =>
        preguntaTanda(
          {
            n,
            verbo: 'Instruir',
            que: 'papeles por instruir',
            agentes: AGENTES,
            porPapel: llevaDeInstruir()?.pct,
            porPapelCinco: llevaDeInstruir()?.cinco,
            queda: vecinos.quedaDelLimite?.(),
          },
          { boton: texto, visible: pedido.visible },
        ),
      en: caja,
    }),
  );
}

export const pintores: readonly Pintor[] = [
  {
    de: ['avance'],
    pintar({ avance }) {
      const papeles = (avance?.papeles ?? []).filter(({ estado }) => estado === 'por_instruir');
      ponerCuenta($('#cuenta-instruir'), papeles.length, 'warn');
      pintarSeccion('#lista-instruir', papeles.length > 0, () => {
        const visitas = leerVisitas(avance?.visitas);
        const despues = (papel: Papel) => Number(vaEnLaFinal(visitas, papel));
        const todos = papeles.toSorted((a, b) => despues(a) - despues(b));
        const juntos = $('#instruir-todos')!;
        ponerOculto(juntos, papeles.length < 2);
        ponerFilas(juntos, papeles.length < 2 ? [] : [todos], {
          clave: () => 'todos',
          fila: botonTodos,
        });
        return ponerLista(
          $('#instruir-filas')!,
          papeles,
          { clave: claveDePapel, fila },
          'lista-instruir',
        );
      });
    },
  },
];
