// «La capacitación», en la hoja de la cuenta: los cursos de cada quien y lo que el despacho evalúa de su competencia.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { deUnaEnUna, seguirEn } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { preguntaQuita } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { leerAlHaberRed } from '../../cuenta/renderer/hoja.ts';
import { alCambiarLaGente } from '../../gente/renderer/cambios.ts';
import type {
  CursoEnPalabras,
  GenteCapacitada,
  PersonaEnPalabras,
  TrainingView,
} from '../comun/registros.ts';
import { formaDeCompetencia, formaDelCurso } from './formas.ts';
import { ponerCapacitacion } from './vista.ts';

const SOLO_SUMA = 'Varemo sólo suma las horas: no mide a nadie.';
const DE_TODOS = `Los cursos de cada quien y lo que el despacho evalúa de su competencia, para formar el equipo de cada auditoría. ${SOLO_SUMA}`;
const TUYOS = `Anota tus cursos: el despacho los usa para formar el equipo de cada auditoría. ${SOLO_SUMA}`;

let parte: Parte;
/** Se conservan al pintar otra vez, para no mover a quien lee. */
let cuerpo: { nota: HTMLElement; lista: HTMLElement };
let abre: ReturnType<typeof deUnaEnUna>;

async function leer({ falla = false } = {}): Promise<void> {
  const suya = parte;
  const vista = await varemo.capacitacion().catch(() => null);
  // La hoja se pudo armar otra vez mientras contestaba.
  if (suya !== parte) return;
  // Pudo perderse sólo la respuesta: si ya quedó, se ve aquí y no se anota otra vez. Si no, lo escrito sigue ahí.
  if (!falla || (vista && 'personas' in vista)) pintarCapacitacion(vista);
  if (!vista || 'error' in vista) leerAlHaberRed(parte, () => leer({ falla }));
}

async function releer({ id }: PersonaEnPalabras, como?: { falla: boolean }): Promise<void> {
  await leer(como);
  seguirEn(parte, id);
}

const horas = (cuantas: number) => plural(cuantas, 'hora', 'horas');

type Derechos = Omit<GenteCapacitada, 'personas' | 'veTodos'>;

function filaDelCurso(uno: CursoEnPalabras, persona: PersonaEnPalabras, seQuita: boolean) {
  const { yo, id } = persona;
  const { curso, tema, fecha, de } = uno;
  const detalle = nodo('p', 'detalle-trabaja tal-cual');
  detalle.textContent = [tema, horas(uno.horas), fecha, de].filter(Boolean).join(' · ');
  const fila = con(
    nodo('div', 'capacitacion-curso'),
    con(nodo('div'), nodo('p', 'nombre-papel tal-cual', curso), detalle),
  );
  if (!seQuita) return fila;
  const quitar = boton('boton-texto peligro', 'Quitar', () => {
    const alSi = async () => {
      const hecho = await varemo.anotarCapacitacion({ quitar: uno.id, ...(!yo && { id }) });
      // Si alguien ya lo había quitado, o se perdió sólo la respuesta, al leer otra vez ya no está.
      const falla = 'error' in hecho;
      await releer(persona, { falla });
      return !falla;
    };
    preguntaQuita(fila, 'curso', alSi, { reemplaza: quitar });
  });
  quitar.ariaLabel = `Quitar ${curso}`;
  return con(fila, quitar);
}

function susCursos(persona: PersonaEnPalabras, seQuita: boolean): HTMLElement {
  if (persona.cursos.length === 0)
    return nodo(
      ...(['p', 'nota'] as const),
      persona.yo ? 'Todavía no anotas ningún curso.' : 'Todavía no tiene cursos anotados.',
    );
  const lista = nodo('div', 'capacitacion-cursos');
  const como = {
    clave: ({ id }: CursoEnPalabras) => id,
    fila: (uno: CursoEnPalabras) => filaDelCurso(uno, persona, seQuita),
  };
  ponerLista(lista, persona.cursos, como, `cursos-${persona.id}`);
  return con(nodo('div'), lista);
}

function loQueSeEvalua({ competencia }: PersonaEnPalabras): HTMLElement | null {
  if (!competencia?.texto) return null;
  const { texto, fecha } = competencia;
  return con(
    nodo('p', 'nota tal-cual'),
    negritas('Lo que evalúa el despacho:'),
    ` ${texto.replace(/\.$/, '')} (${fecha}).`,
  );
}

function filaDe(persona: PersonaEnPalabras, derechos: Derechos): HTMLElement {
  const { nombre, yo, horasAno, competencia } = persona;
  const { ano, evalua, anotaDeTodos, temas } = derechos;
  const anota = yo || anotaDeTodos;
  const alAnotar = (como: { falla: boolean }) => releer(persona, como);
  const delCurso = anota && formaDelCurso(persona, temas, alAnotar);
  const deSuCompetencia = evalua && !yo && formaDeCompetencia(persona, alAnotar);
  const evaluar = competencia ? 'Cambiar lo que evalúa el despacho' : 'Evaluar su competencia';
  const fila = nodo('div', 'fila-lista capacitacion-persona');
  fila.dataset.clave = persona.id;
  return con(
    fila,
    renglonTitulo(
      nodo('strong', 'tal-cual', yo ? `${nombre} (tú)` : nombre),
      pastillas([{ texto: `${horas(horasAno)} en ${ano}` }]),
    ),
    loQueSeEvalua(persona),
    susCursos(persona, anota),
    (delCurso || deSuCompetencia) &&
      botonesJuntos(
        'bloque-botones',
        delCurso && abre('Anotar un curso', delCurso),
        deSuCompetencia && abre(evaluar, deSuCompetencia),
      ),
    delCurso,
    deSuCompetencia,
  );
}

function resumenDe({ personas, veTodos, ano }: GenteCapacitada): string {
  if (veTodos) return plural(personas.length, 'persona', 'personas');
  const yo = personas.find(una => una.yo);
  return yo ? `${horas(yo.horasAno)} en ${ano}` : '';
}

export function pintarCapacitacion(vista: TrainingView | null): void {
  ponerCapacitacion(vista);
  const seVe = vista !== null && !('sinNube' in vista);
  ponerOculto(parte, !seVe);
  if (!seVe) return;
  const gente = 'personas' in vista ? vista : null;
  const { personas = [], veTodos = false, ...derechos } = gente ?? {};
  const titulo = veTodos ? 'La capacitación de tu gente' : 'Tu capacitación';
  ponerTexto(parte.parteBoton.querySelector('h3')!, titulo);
  resumenDeParte(parte, gente ? [{ texto: resumenDe(gente) }] : []);
  const deSiempre = veTodos ? DE_TODOS : TUYOS;
  ponerTexto(
    cuerpo.nota,
    'error' in vista ? vista.error : 'nota' in vista ? vista.nota : deSiempre,
  );
  const fila = (una: PersonaEnPalabras) => filaDe(una, derechos as Derechos);
  const clave = ({ id }: PersonaEnPalabras) => id;
  ponerLista(cuerpo.lista, personas, { clave, fila, con: derechos }, 'capacitacion');
}

export function bloqueCapacitacion(): Parte {
  cuerpo = { nota: nodo('p', 'nota'), lista: nodo('div', 'filas') };
  abre = deUnaEnUna();
  parte = parteHoja('La capacitación', 'capacitacion', ...Object.values(cuerpo));
  parte.hidden = true;
  alCambiarLaGente(parte, leer);
  void leer();
  return parte;
}
