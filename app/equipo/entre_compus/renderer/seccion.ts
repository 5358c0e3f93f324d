// «De tu equipo»: lo que espera en las otras compus de la auditoría, por compu, con quién lo tiene. Mientras la persona
// escribe ahí, sus renglones no se mueven.
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { conLaManoQuieta } from '../../../cimientos/panel/renderer/mano.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, repintarVisor } from '../../../cimientos/panel/renderer/visor.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Como, ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  LOS_PRIMEROS,
  ponerCuenta,
  ponerLista,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { hace } from '../../../cimientos/texto/comun/hora.ts';
import { tambienLleva } from '../comun/palabras.ts';
import type { CompuEnPantalla } from '../comun/pantalla.ts';
import {
  claveDeGrupo,
  filaAvisos,
  filaCorregir,
  filaPendiente,
  filaPregunta,
  irACorregir,
  llaveAvisos,
} from './filas.ts';
import { losDeOtras } from './papeles.ts';
import { hayPlegadas, minuto, pintarPlegadas } from './plegadas.ts';
import { contestadas, esperaDeEquipo, loDeLasOtras } from './responder.ts';

const SECCION = '#lista-de-equipo';
const CADA_MINUTO = 60_000;

/** A lo primero de ese renglón de «Lo que espera de ti», aunque vaya después de lo que espera a alguien más. */
export function irADeEquipo({ clave }: { clave: string }): void {
  const papel = losDeOtras().find(({ estado }) => estado === 'por_corregir');
  if (clave === 'corregir' && papel) {
    irACorregir(papel);
    return;
  }
  irASeccion(SECCION);
  const esperan = loDeLasOtras().compus.flatMap(({ avisos, compu, pendientes, preguntas }) => [
    ...(avisos > 0 ? [{ llave: llaveAvisos(compu), pasada: false }] : []),
    ...preguntas.flatMap(q => (q.meEspera ? [{ llave: q.llave, pasada: q.paraMi }] : [])),
    ...pendientes.flatMap(p => (p.meEspera ? [{ llave: p.llave, pasada: false }] : [])),
  ]);
  const suya = esperan.find(({ pasada }) => pasada === (clave === 'pasada'));
  const fila = $(`${SECCION} [data-llave="${CSS.escape(suya?.llave ?? '')}"]`);
  const bloque = fila?.closest<HTMLElement>('.de-equipo-compu');
  if (!bloque) return;
  // Lo primero de su compu se lee con el nombre de ella; lo primero de todo ya se ve.
  if (bloque.querySelector('.de-equipo-fila') !== fila) llevarA(fila);
  else if (bloque.previousElementSibling) llevarA(bloque);
}

const cajas = () => [...document.querySelectorAll<HTMLTextAreaElement>(`${SECCION} textarea`)];
const escribe = () =>
  cajas().some(caja => caja.value.trim() !== '' || caja === document.activeElement);
/** Llegó algo mientras escribía. */
let atrasada = false;
/** Las que ya se pintaron: lo que acaba de contestar se ve aunque tenga otra respuesta a medias, que se queda como está. */
let pintadas = 0;

function cabezaDe({ compuDe, cuenta, noViajo, publicado }: CompuEnPantalla): HTMLElement {
  const n = cuenta.meEsperan;
  const chips = pastillas([
    n > 0 && { texto: `${n} ${n === 1 ? 'espera' : 'esperan'} tu respuesta`, tono: 'warn' },
    publicado !== null && { texto: `Lo dejó ${hace(publicado)}`, tono: '' },
  ]);
  return con(
    nodo('div', 'de-equipo-cabeza'),
    renglonTitulo(nodo('h3', 'parte-titulo', `De ${compuDe}`), chips),
    noViajo && nodo('p', 'nota', noViajo),
  );
}

/** Un grupo de renglones con su título; sin ninguno, no está. */
function grupo<T extends object>(
  bloque: HTMLElement,
  clave: string,
  titulo: string,
  datos: T[],
  como: Como<T>,
) {
  let caja = bloque.querySelector<HTMLElement>(`[data-grupo="${clave}"]`);
  if (!caja) {
    caja = con(nodo('div', 'de-equipo-parte'), nodo('h4', 'de-equipo-grupo'), nodo('div', 'filas'));
    caja.dataset.grupo = clave;
    bloque.append(caja);
  }
  caja.hidden = datos.length === 0;
  caja.querySelector('h4')!.textContent = `${titulo} · ${datos.length}`;
  const compu = bloque.dataset.compu ?? '';
  // Lo que acaba de contestar no le quita su lugar a lo que sigue.
  const cuantos = LOS_PRIMEROS + datos.filter(uno => 'recien' in uno && uno.recien).length;
  const filas = caja.querySelector<HTMLElement>('.filas')!;
  return ponerLista(filas, datos, como, claveDeGrupo(compu, clave), cuantos);
}

type Lleva = ReturnType<typeof tambienLleva>;

/** En esa lista van después de los de esta compu. */
function irALosSuyos({ lista, llave }: Lleva[number]): void {
  irASeccion(lista);
  $(`#ver-mas-${lista.slice(1)}.ver-mas`)?.click();
  llevarA($(`${lista} [data-llave="${CSS.escape(llave)}"]`));
}

const filaLleva = (listas: Lleva): HTMLElement =>
  con(
    nodo('div', 'de-equipo-lleva'),
    nodo('span', 'nota', 'También lleva'),
    ...listas.map(una => boton('liga', una.texto, () => irALosSuyos(una))),
  );

function pintarLoQueLleva(bloque: HTMLElement, compu: string): boolean {
  const listas = tambienLleva(losDeOtras().filter(({ deOtra }) => deOtra.compu === compu));
  const pie = bloque.querySelector(':scope > .de-equipo-pie')!;
  // Lo último del bloque, aunque se agregue un grupo.
  if (pie !== bloque.lastElementChild) bloque.append(pie);
  const datos = listas.length > 0 ? [listas] : [];
  return ponerFilas(pie, datos, { clave: () => 'lleva', fila: filaLleva });
}

function bloqueDe(compu: string): HTMLElement {
  const bloque = con(
    nodo('section', 'de-equipo-compu'),
    nodo('div'),
    nodo('div', 'de-equipo-avisos'),
    nodo('div', 'de-equipo-pie'),
  );
  bloque.dataset.compu = compu;
  return bloque;
}

function pintarBloque(bloque: HTMLElement, c: CompuEnPantalla, con: unknown): boolean {
  const { corregir, pendientes, preguntas } = c;
  const llave = ({ llave }: { llave: string }) => llave;
  const cabeza = { clave: () => 'cabeza', fila: cabezaDe, con: minuto() };
  return [
    ponerFilas(bloque.firstElementChild!, [c], cabeza),
    ponerFilas(bloque.querySelector(':scope > .de-equipo-avisos')!, c.avisos > 0 ? [c] : [], {
      clave: () => 'avisos',
      fila: filaAvisos,
    }),
    grupo(bloque, 'preguntas', 'Preguntas de su asistente', preguntas, {
      clave: llave,
      fila: filaPregunta,
      con,
    }),
    grupo(bloque, 'pendientes', 'Pendientes', pendientes, {
      clave: llave,
      fila: filaPendiente,
      con,
    }),
    grupo(bloque, 'corregir', 'Por corregir', corregir, {
      clave: ({ nombre, rubro }) => `${rubro}|${nombre}`,
      fila: x => filaCorregir(x, c),
      // Lleva a sus pendientes, y dice en qué va lo que se pidió de él.
      con: [con, c, losDeOtras().filter(({ deOtra }) => deOtra.compu === c.compu)],
    }),
    pintarLoQueLleva(bloque, c.compu),
  ].some(Boolean);
}

export const pintores: readonly Pintor[] = [
  {
    de: ['equipo', 'correcciones', 'avance', 'fechas', 'auditable'],
    pintar({ avance }) {
      const espera = esperaDeEquipo();
      const { compus, mePasaron, meEsperan, total } = loDeLasOtras();
      const n = meEsperan + mePasaron;
      const nada = n === 0 && total > 0 ? 'nada por contestar' : null;
      ponerCuenta($('#cuenta-de-equipo'), n || total || '', n > 0 ? 'warn' : '', nada, 'gris');
      // Lo que alguien más acaba de contestar no se lleva lo que la persona escribe.
      const hay = compus.length > 0 || hayPlegadas(espera) || escribe();
      pintarSeccion(SECCION, hay, () => {
        pintarPlegadas(espera);
        atrasada = escribe() && pintadas === contestadas;
        pintadas = contestadas;
        if (atrasada) return false;
        const caja = $('#de-equipo-compus')!;
        const otras = ponerFilas(
          caja,
          compus.map(({ compu }) => compu),
          { clave: String, fila: bloqueDe },
        );
        const rubros = avance?.rubros ?? [];
        // El de la compu a la que se le contesta se queda en su lugar, aunque ahora vaya otra antes.
        const suyo = (compu: string) =>
          caja.querySelector<HTMLElement>(`:scope > [data-compu="${CSS.escape(compu)}"]`)!;
        const cambio = compus.map(c => pintarBloque(suyo(c.compu), c, rubros));
        return otras || cambio.some(Boolean);
      });
    },
  },
];

export function iniciarDeEquipo(): void {
  // Lo que llegó mientras escribía se pinta en cuanto termina, y pica lo que lo hizo salir de ahí.
  $(SECCION)!.addEventListener('focusout', () =>
    queueMicrotask(() =>
      conLaManoQuieta(() => {
        if (atrasada && !escribe()) repintarVisor('equipo');
      }),
    ),
  );
  setInterval(() => {
    if (esperaDeEquipo() && !$(SECCION)!.hidden) repintarVisor('equipo');
  }, CADA_MINUTO);
}
