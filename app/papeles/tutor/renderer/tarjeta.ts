// «Para aprender de este papel», en la hoja «Revisar»: qué se probó, con qué norma y una pregunta. Llega
// sola, sin detener la hoja; lo que conteste tarde ya no se pinta.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { svg } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conPregunta, noSePudo } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { vecinos } from '../../../cimientos/piezas/renderer/vecinos.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Contestada, Pregunta, Tarjeta } from '../comun/puente.ts';
import {
  comoFuncionaElTutor,
  deDonde,
  lineaDeNorma,
  normasConBoton,
  RESULTADOS,
} from '../comun/textos.ts';
import { pintarAjusteTutor } from './ajuste.ts';

const NO_SE_ANOTO = 'No se pudo anotar; la revisión sigue igual.';
const YA = 'Ya contestaste la pregunta de este papel.';
const SALTADA = 'La saltaste: no vuelve a salir en este papel.';
const APAGAR = {
  pregunta: '¿Apagar el modo tutor?',
  boton: 'Apagarlo',
  texto:
    'Ya no saldrá esta explicación ni su pregunta cuando revises un papel. Sólo para ti, en esta compu: a los demás les sigue saliendo. Lo vuelves a prender en Configuración, “Modo tutor”.',
};

interface Cual {
  trabajo: Trabajo;
  rubro: string;
  papel: string;
  quien: string;
}

const tarjeta = () => $('#aprobar-tutor')!;
/** La que se está viendo. */
let actual: Cual | null = null;

export function quitarTutor(): void {
  actual = null;
  ponerOculto(tarjeta(), true);
  tarjeta().replaceChildren();
}

const renglon = (titulo: string, ...dice: (Node | string)[]) =>
  con(nodo('p', 'tutor-renglon'), nodo('strong', '', `${titulo}:`), ' ', ...dice);

function apagarlo(): HTMLElement {
  return conPregunta(boton('boton-texto', 'Ya no me lo enseñes'), 'tutor-apagar', () => ({
    q: APAGAR,
    cont: tarjeta(),
    async alSi() {
      const dicho = await varemo.tutorCambiar({ prendido: false });
      if ('error' in dicho) throw noSePudo(dicho.error);
      quitarTutor();
      void pintarAjusteTutor();
    },
  }));
}

/** La pregunta con sus opciones, y los botones con que se contesta, que van al pie de la tarjeta. */
function armarPregunta(cual: Cual, { id, texto, opciones }: Pregunta) {
  const riel = nodo('div', 'tutor-opciones');
  riel.setAttribute('role', 'radiogroup');
  riel.ariaLabel = texto;
  const mensaje = nodo('p', 'mensaje-campo es-error');
  mensaje.setAttribute('role', 'status');
  mensaje.hidden = true;
  const bloque = con(
    nodo('div', 'tutor-pregunta'),
    renglon('Para comprobar que se entendió', texto),
    riel,
    mensaje,
  );
  let escogida = '';
  let enviando = false;
  const saltar = boton('boton-texto', 'Saltar', () => contestar(null));
  const comprobar = boton('boton-vidrio', 'Comprobar', () => contestar(Number(escogida)));
  const ocupar = (si: boolean) => {
    enviando = si;
    saltar.disabled = si;
    comprobar.disabled = si || escogida === '';
  };
  const pintar = () =>
    pintarOpciones(
      riel,
      opciones.map((opcion, n) => ({ valor: String(n), texto: opcion })),
      escogida,
      valor => {
        if (enviando) return;
        escogida = valor;
        ocupar(false);
        pintar();
      },
    );

  function yaQuedo({ resultado, buena, explicacion }: Extract<Contestada, { ok: true }>) {
    saltar.remove();
    comprobar.remove();
    if (resultado === 'salto') return bloque.replaceWith(nodo('p', 'nota tutor-ya', SALTADA));
    const dadas = [...riel.querySelectorAll('button')];
    for (const [n, opcion] of dadas.entries()) {
      opcion.disabled = true;
      opcion.classList.toggle('es-buena', n === buena);
      opcion.classList.toggle('no-era', String(n) === escogida && n !== buena);
    }
    const dicho = con(
      nodo('div', 'tutor-resultado'),
      pastillas([RESULTADOS[resultado]!]),
      nodo('p', 'recuadro-explica', explicacion),
    );
    dicho.setAttribute('role', 'status');
    bloque.append(dicho);
  }

  async function contestar(opcion: number | null) {
    ocupar(true);
    ponerOculto(mensaje, true);
    const dicho = await varemo
      .tutorContestar({ ...cual, pregunta: id, opcion })
      .catch(() => ({ error: NO_SE_ANOTO }));
    if (actual !== cual) return;
    if ('ok' in dicho) return yaQuedo(dicho);
    ocupar(false);
    ponerTexto(mensaje, dicho.error || NO_SE_ANOTO);
    ponerOculto(mensaje, false);
  }

  pintar();
  ocupar(false);
  return { bloque, botones: [saltar, comprobar] };
}

function tituloTutor(): HTMLElement {
  const titulo = nodo('h3', 'tutor-titulo', 'Para aprender de este papel');
  titulo.insertAdjacentHTML('afterbegin', svg('capacitacion'));
  return titulo;
}

function pintar(cual: Cual, suya: Tarjeta): void {
  const faltan = vecinos.librosQueFaltan?.() ?? { nia: true, nif: true };
  const botones = normasConBoton(suya.normas, faltan).flatMap(
    ({ norma, rotulo }) => vecinos.botonNorma?.(norma, rotulo) ?? [],
  );
  const norma = lineaDeNorma(suya, faltan);
  const pregunta = suya.pregunta && !suya.ya ? armarPregunta(cual, suya.pregunta) : null;
  tarjeta().replaceChildren(
    tituloTutor(),
    renglon('Qué se probó', suya.probo),
    ...(norma ? [renglon('Con qué norma', norma, ...botones.flatMap(uno => [' ', uno]))] : []),
    ...(suya.concluyo ? [renglon('Qué concluyó', suya.concluyo)] : []),
    nodo('p', 'nota chica tutor-de-donde', deDonde(suya)),
    ...(suya.ya ? [nodo('p', 'nota tutor-ya', suya.ya === 'salto' ? SALTADA : YA)] : []),
    ...(pregunta ? [pregunta.bloque] : []),
    comoFunciona(comoFuncionaElTutor(!visor?.ejemplo && !sinDespacho())),
    con(nodo('div', 'bloque-botones tutor-botones'), apagarlo(), ...(pregunta?.botones ?? [])),
  );
  ponerOculto(tarjeta(), false);
}

/** Si la última vez hubo: entonces su lugar se aparta desde que se abre la hoja. El papel de prueba no la lleva. */
let suele: boolean | null = null;

/** Se pide junto con lo demás del papel: así ya está al abrir su hoja, y no la mueve al llegar ni al no haber. */
export function pedirTutor(trabajo: Trabajo, { rubro, nombre }: Papel) {
  const cual: Cual = { trabajo, rubro: String(rubro), papel: nombre, quien: miNombre() };
  return { cual, suya: Promise.resolve(varemo.tutorDelPapel?.(cual)).catch(() => null) };
}

/** La de ese papel; la de antes se quita en ese momento. Lo de abajo no se mueve al llegar ésta. */
export async function pintarTutor({
  cual,
  suya: pedida,
}: ReturnType<typeof pedirTutor>): Promise<void> {
  quitarTutor();
  actual = cual;
  const aparta = suele ?? !visor?.ejemplo;
  tarjeta().classList.toggle('llegando', aparta);
  if (aparta) {
    tarjeta().replaceChildren(tituloTutor());
    ponerOculto(tarjeta(), false);
  }
  const suya = await pedida;
  if (actual !== cual) return;
  suele = Boolean(suya?.hay);
  tarjeta().classList.remove('llegando');
  if (suya?.hay) pintar(cual, suya);
  else quitarTutor();
}
