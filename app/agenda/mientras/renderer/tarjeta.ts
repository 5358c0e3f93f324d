// «Mientras no estabas», arriba del panel, hasta que la persona dice «Entendido».

import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { type Pintor, recibirCambios, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, adorno, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Parte } from '../comun/panel.ts';
import { vecinos } from './vecinos.ts';

/** Más nombres que éstos se guardan tras «Cuáles». */
const A_LA_VISTA = 5;
/** Con varias compus, lo que sólo dice en qué va cada una taparía lo que espera a la persona. */
const PARTES_A_LA_VISTA = 6;

const haceCuanto = (horas: number) => {
  const dias = Math.floor(horas / 24);
  if (dias > 0) return dias === 1 ? 'Desde hace un día' : `Desde hace ${dias} días`;
  return horas === 1 ? 'Desde hace 1 hora' : `Desde hace ${horas} horas`;
};

function nombres(papeles: readonly string[], clase = ''): HTMLElement {
  const lista = con(
    nodo('ul', `mientras-papeles ${clase}`),
    ...papeles.map(nombre => nodo('li', 'tal-cual', nombre)),
  );
  if (papeles.length <= A_LA_VISTA) return lista;
  return con(nodo('details'), nodo('summary', '', `Cuáles · ${papeles.length}`), lista);
}

function botonDeFalla({ clave, pendiente, noSalio }: NonNullable<Parte['falla']>): HTMLElement {
  const que = noSalio ? 'no se pudo mandar' : pendiente ? 'se va a mandar' : 'se mandó';
  const ver = boton('boton-texto', `Ver lo que ${que}`, () => vecinos.verFalla?.(clave));
  return con(nodo('div', 'mientras-ver'), ver);
}

function botonDeNota(ruta: string): HTMLElement {
  const leer = boton('boton-texto', 'Leer lo que había', () =>
    abrirDesde(leer, varemo.abrirNota({ ...enEsta(), ruta })),
  );
  return con(nodo('div', 'mientras-ver'), leer);
}

const filaDe = ({ tono, texto, que, papeles, falla, entero }: Parte) =>
  con(
    nodo('div', `mientras-fila con-tono ${tono}`),
    adorno('punto'),
    nodo('p', 'mientras-que', texto),
    que && nodo('p', falla ? 'nota tal-cual' : 'nota', que),
    papeles.length > 0 && nombres(papeles, que ? 'renglones' : ''),
    // A la copia no viajan: se leen donde se escribieron.
    entero && !soloVer && botonDeNota(entero),
    falla && botonDeFalla(falla),
  );

function filaSinQuedar({ titulos, boton: rotulo, ver }: SinQuedar): HTMLElement {
  const n = titulos.length;
  const que = n === 1 ? 'aplicó: vuelve a decidirlo' : 'aplicaron: vuelve a decidirlos';
  const texto = `${n} de lo que decidiste no se ${que}`;
  const fila = filaDe({ tono: 'rojo', texto, papeles: titulos });
  return con(fila, con(nodo('div', 'mientras-ver'), boton('boton-texto', rotulo, ver)));
}

/** Lo que la aplicación hizo sola, o no pudo: su punto no dice si está bien. */
const filaDeHecho = (hecho: string) =>
  con(nodo('div', 'mientras-fila'), adorno('punto'), nodo('p', '', hecho.replace(/\.?$/, '.')));

type SinQuedar = NonNullable<ReturnType<NonNullable<typeof vecinos.loQueNoQuedo>>>;
type Fila = Parte | SinQuedar | { hecho: string } | { nota: string };

function filaCualquiera(fila: Fila): HTMLElement {
  if ('hecho' in fila) return filaDeHecho(fila.hecho);
  if ('titulos' in fila) return filaSinQuedar(fila);
  return 'nota' in fila ? nodo('p', 'nota', fila.nota) : filaDe(fila);
}

/** Lo que dice qué hacer, o qué se hizo sin la persona, no se da por leído sin verse. */
const pideAlgo = (fila: Fila): boolean => !('texto' in fila) || Boolean(fila.que || fila.falla);

/** La misma parte, aunque ya sean más. */
const claveDe = (fila: Fila) =>
  'texto' in fila
    ? (fila.falla?.clave ?? fila.texto.replace(/^\d+ /, ''))
    : 'hecho' in fila
      ? fila.hecho
      : Object.keys(fila)[0]!;

const SIN_IRSE = { equipo: 'En las otras compus de tu equipo', fallas: 'Hace un rato' } as const;
const SE_PUSO_AL_DIA = 'Varemo se puso al día';
const NINGUNO = 'No terminó ningún papel mientras tanto.';

export const pintores: readonly Pintor[] = [
  {
    de: ['mientras'],
    pintar({ mientras }) {
      ponerOculto($('#mientras')!, !mientras);
      if (!mientras) return;
      const { horas, partes, gasto, hechos = [], solo } = mientras;
      const sinIrse = solo ? SIN_IRSE[solo] : SE_PUSO_AL_DIA;
      ponerTexto($('#mientras-cuando')!, horas === null ? sinIrse : haceCuanto(horas));
      const filas: Fila[] = [...partes];
      if (partes.length === 0 && horas !== null) filas.push({ nota: NINGUNO });
      filas.push(...hechos.map(hecho => ({ hecho })));
      const sinQuedar = soloVer && vecinos.loQueNoQuedo?.();
      if (sinQuedar) filas.push(sinQuedar);
      const como = { clave: claveDe, fila: filaCualquiera, siempre: pideAlgo };
      ponerLista($('#mientras-filas')!, filas, como, 'mientras', PARTES_A_LA_VISTA);
      ponerTexto($('#mientras-gasto')!, gasto ? `Se gastó: ${gasto}.` : '');
      ponerOculto($('#mientras-gasto')!, !gasto);
    },
  },
];

const loQueDice = () => JSON.stringify([visor?.mientras?.partes, visor?.mientras?.hechos]);

export function iniciarMientras(): void {
  $('#mientras-entendido')!.addEventListener('click', () => {
    if (!visor) return;
    const dice = loQueDice();
    recibirCambios({ trabajo: visor.trabajo });
    // Llegó algo mientras iba a picarlo: apenas se ve, y nadie lo ha leído.
    if (loQueDice() !== dice) return;
    const { trabajo, ejercicio, mientras } = visor;
    const poner = (cual: typeof mientras) =>
      visor?.trabajo === trabajo && recibirCambios({ trabajo, mientras: cual });
    // Aunque lo demás se pinte antes de que el panel lo vuelva a leer.
    poner(null);
    // Si no llegó, nada se da por leído.
    const noLlego = () => poner(mientras);
    if (soloVer)
      varemo
        .copiaEntendida({ ...soloVer, ejercicio: ejercicio ?? '' })
        // La que se enseña cada minuto pudo llegar mientras tanto, todavía con esto.
        .then(() => poner(null), noLlego);
    else varemo.mientrasEntendido(mientras?.hechos ?? [], trabajo).catch(noLlego);
  });
}
