// «Antes de firmar»: lo que no deja fechar el informe, lo que quien firma sabe antes, y un bloque por cada cosa que
// tiene que ser cierta. Cada bloque pinta en su lugar (`firmar-CUAL`, en `secciones/firmar.html`) y contesta si tiene
// algo que enseñar.
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { poneQuienFirma, sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { renglonLargo } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { bloqueAuditable } from '../../auditable/renderer/bloque.ts';
import { bloqueBorradores } from '../../borradores/renderer/bloque.ts';
import { bloqueCierre } from '../../cierre/renderer/bloque.ts';
import { bloqueCobertura, contarCuentas } from '../../cobertura/renderer/bloque.ts';
import { bloqueCuadre } from '../../cuadre/renderer/bloque.ts';
import { bloqueEvidencia } from '../../evidencia/renderer/bloque.ts';
import { bloqueExcelencia } from '../../excelencia/renderer/bloque.ts';
import { bloqueExperto } from '../../experto/renderer/bloque.ts';
import { bloqueIncorrecciones } from '../../incorrecciones/renderer/bloque.ts';
import { bloqueAbogados } from '../../litigios/renderer/bloque.ts';
import { bloqueMarcha } from '../../marcha/renderer/bloque.ts';
import type { Bloque } from '../../piezas/renderer/bloque.ts';
import { bloqueRevelaciones } from '../../revelaciones/renderer/bloque.ts';
import type { AntesDeFirmar, Detiene } from '../comun/ver.ts';
import { renglonPorCompletar } from './completar.ts';
import { renglonQueDetiene, sePoneArriba, yaSeRecomendo } from './detiene.ts';

/** En el orden en que se ven. */
const BLOQUES: readonly Bloque[] = [
  bloqueCobertura,
  bloqueMarcha,
  bloqueAuditable,
  bloqueIncorrecciones,
  bloqueExperto,
  bloqueCuadre,
  bloqueCierre,
  bloqueAbogados,
  bloqueBorradores,
  bloqueExcelencia,
  bloqueRevelaciones,
  bloqueEvidencia,
];

const cuantas = (n: number, una: string, varias: string) =>
  n === 0 ? [] : [n === 1 ? una : `${n} ${varias}`];

function deLasCorrecciones({ esperaSocio, fechado, pesan, porSaber }: AntesDeFirmar): string {
  const n = porSaber.length;
  // Sin despacho no hay más socio que quien la trabaja.
  const lo = sinDespacho() ? 'te' : 'lo';
  const detienen = fechado ? '' : ' (el informe no se fecha antes)';
  // Con el legajo cerrado ya no la decide.
  const [una, varias] = yaCerrada()
    ? [`una corrección se quedó esperándo${lo}`, `correcciones se quedaron esperándo${lo}`]
    : [`una corrección ${lo} espera${detienen}`, `correcciones ${lo} esperan${detienen}`];
  const partes = [
    ...cuantas(esperaSocio.length, una!, varias!),
    ...cuantas(
      pesan.length,
      'una entró con su fundamento y pesa',
      'entraron con su fundamento y pesan',
    ),
    ...(n > 0
      ? [
          `de ${n === 1 ? 'una que entró' : `${n} que entraron`} con su fundamento falta saber cuánto`,
        ]
      : []),
  ];
  return partes.length > 0 ? ` ${partes.join('; ')}. Están en ` : '';
}

type Renglon = Detiene | { texto: string };

function pintarAntes(registro: VisorRecord): void {
  const { antes } = registro;
  const dichas = new Set(BLOQUES.flatMap(({ yaDice }) => yaDice?.(registro) ?? []));
  const renglones: Renglon[] = [
    ...(antes?.impide ?? []),
    ...(antes?.mas ?? []).map(texto => ({ texto })),
  ].filter(({ texto }) => !dichas.has(texto));
  const porCompletar = antes?.porCompletar;
  const lista = $('#firmar-mas')!;
  ponerOculto(lista, renglones.length === 0);
  ponerFilas(lista, renglones, {
    clave: ({ texto }) => texto,
    fila: una =>
      'donde' in una
        ? renglonQueDetiene(una)
        : una.texto === porCompletar?.texto
          ? renglonPorCompletar(porCompletar)
          : renglonLargo(`${conMayuscula(una.texto)}.`),
    con: [yaSeRecomendo(), poneQuienFirma(), sePoneArriba(), sinDespacho(), porCompletar],
  });

  const suyas = antes ? deLasCorrecciones(antes) : '';
  const socio = $('#firmar-socio')!;
  ponerOculto(socio, !suyas);
  ponerFilas(socio, suyas ? [suyas] : [], {
    clave: () => 'suyas',
    fila: dice =>
      con(
        nodo('span'),
        negritas(sinDespacho() ? 'Para firmarla:' : 'Para el socio que firma:'),
        dice,
        boton('liga ver', '“Lo que chocó con un aviso”', () => irASeccion('#lista-sostenido')),
        '.',
      ),
    con: [sinDespacho()],
  });
}

const hayAlgo = (registro: VisorRecord): boolean => {
  const { antes } = registro;
  const dice = antes && (antes.impide.length > 0 || antes.mas.length > 0);
  return Boolean(dice) || BLOQUES.some(bloque => bloque.hay(registro));
};

export function pintarFirmar(registro: VisorRecord): void {
  contarCuentas(registro);
  pintarSeccion('#lista-firmar', hayAlgo(registro), () => {
    const falta =
      soloVer && !yaCerrada()
        ? 'y lo que le falte. Lo atiende la compu que la lleva.'
        : 'con su hueco si lo tiene.';
    ponerTexto($('#firmar-nota')!, `Cada cuenta importante del año, revisada completa, ${falta}`);
    pintarAntes(registro);
    for (const { pintar } of BLOQUES) pintar(registro);
  });
}

export const pintores: readonly Pintor[] = [
  {
    de: [
      ...new Set([
        'antes' as const,
        'fechas' as const,
        'preguntas' as const,
        'correcciones' as const,
        'equipo' as const,
        ...BLOQUES.flatMap(({ de }) => de),
      ]),
    ],
    pintar: pintarFirmar,
  },
];
