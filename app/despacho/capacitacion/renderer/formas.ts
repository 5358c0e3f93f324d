// Lo que se anota de una persona: un curso, y lo que el despacho evalúa de su competencia.
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { mesLargo, numeroDe } from '../../../cimientos/nube/comun/palabras.ts';
import { flechaDeMes } from '../../../cimientos/piezas/renderer/campos/fecha.ts';
import {
  campoTexto,
  mensajeDeForma,
  rotulo,
  sinCambios,
} from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { campoNumero } from '../../../cimientos/piezas/renderer/campos/numero.ts';
import { opcionesSimples } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { botonesJuntos, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { hoyIso, sumarMeses } from '../../../cimientos/texto/comun/fecha.ts';
import { recordarForma } from '../../cuenta/renderer/escrito.ts';
import type { GenteCapacitada, PersonaEnPalabras, PorAnotar } from '../comun/registros.ts';

interface Forma {
  /** De qué es lo que se escribe. */
  de: readonly string[];
  titulo: string;
  guardar: string;
  hecho: string;
  /** Sus campos, vacíos, y cómo se leen: lo que se manda o, en una frase, lo que falta. */
  llenar: (alEscoger: () => void) => { campos: readonly Node[]; leer: () => PorAnotar | string };
  alAnotar: AlAnotar;
}

/** `falla`: no se sabe si quedó. */
type AlAnotar = (como: { falla: boolean }) => unknown;

function armar({ de, titulo, guardar, hecho, llenar, alAnotar }: Forma): HTMLFormElement {
  const forma = nodo('form', 'capacitacion-forma');
  const { renglon, decir } = mensajeDeForma();
  const callar = () => decir('');
  const cancelar = boton('boton-texto', 'Cancelar');
  cancelar.type = 'reset';
  const manda = boton('boton-acento', guardar);
  manda.type = 'submit';
  let leer: () => PorAnotar | string;

  function empezar() {
    const { campos, ...suya } = llenar(callar);
    leer = suya.leer;
    callar();
    const botones = botonesJuntos('hoja-acciones', renglon, cancelar, manda);
    forma.replaceChildren(nodo('strong', 'tal-cual', titulo), ...campos, botones);
  }
  empezar();
  const borrador = recordarForma(forma, ...de);
  forma.addEventListener('input', callar);
  forma.addEventListener('reset', cancelado => {
    cancelado.preventDefault();
    borrador.quitar();
    empezar();
  });
  forma.addEventListener('submit', async envio => {
    envio.preventDefault();
    const dicho = leer();
    if (typeof dicho === 'string') return decir(dicho, true);
    manda.disabled = true;
    const soltar = sinCambios(forma);
    const siYaSeFue = paraDecirDespues();
    const como = await varemo
      .anotarCapacitacion(dicho)
      .catch(() => ({ error: 'No se pudo; intenta otra vez.' }));
    soltar();
    manda.disabled = false;
    const falla = 'error' in como;
    decir(falla ? como.error : hecho, falla);
    if (falla && !forma.checkVisibility()) siYaSeFue(`“${titulo}” no quedó. ${como.error}`);
    // La hoja se pudo cerrar y abrir otra vez mientras salía.
    const esOtra = !forma.isConnected;
    // Pudo perderse sólo la respuesta: si al leer otra vez ya quedó, no regresa escrito en el renglón nuevo.
    borrador.quitar();
    await alAnotar({ falla });
    if (falla && (esOtra || forma.isConnected)) borrador.anotar();
  });
  return forma;
}

/** El mes en que fue, que nunca es uno que no ha llegado. */
function campoMes() {
  const actual = `${hoyIso().slice(0, 7)}-01`;
  const mes = nodo('input');
  mes.type = 'hidden';
  mes.value = actual;
  const dicho = nodo('span', 'capacitacion-mes');
  dicho.role = 'status';
  const mover = (cuantos: number) => {
    mes.value = sumarMeses(mes.value, cuantos);
    pintar();
    mes.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const siguiente = flechaDeMes('adelante', 'Mes siguiente', () => mover(1));
  const pintar = () => {
    ponerTexto(dicho, mesLargo(mes.value));
    siguiente.disabled = mes.value === actual;
  };
  pintar();
  mes.addEventListener('change', pintar);
  const anterior = flechaDeMes('atras', 'Mes anterior', () => mover(-1));
  const caja = con(nodo('div', 'campo capacitacion-meses'), mes, anterior, dicho, siguiente);
  return { caja, valor: () => mes.value };
}

const conRotulo = (texto: string, campo: Node) =>
  con(nodo('div', 'campo-con-rotulo'), rotulo(texto), campo);

const deQuien = ({ yo, id }: PersonaEnPalabras) => (yo ? {} : { id });

export const formaDelCurso = (
  persona: PersonaEnPalabras,
  temas: GenteCapacitada['temas'],
  alAnotar: AlAnotar,
): HTMLFormElement =>
  armar({
    de: ['curso', persona.id],
    titulo: persona.yo ? '¿Anotas un curso tuyo?' : `¿Anotas un curso de ${persona.nombre}?`,
    guardar: 'Anotar el curso',
    hecho: 'Anotado.',
    alAnotar,
    llenar(alEscoger) {
      const curso = campoTexto('El curso: su nombre', 'El nombre del curso', 120);
      const de = campoTexto('Quién lo dio (si quieres)', 'Quién dio el curso', 80);
      const cuantas = '¿Cuántas horas?';
      const horas = campoNumero({ etiqueta: cuantas, valor: 8, min: 1, max: 200 });
      const mes = campoMes();
      const tema = opcionesSimples('De qué fue', temas, null, alEscoger, false);
      return {
        campos: [
          curso,
          de,
          con(
            nodo('div', 'capacitacion-cuanto'),
            conRotulo(cuantas, horas),
            conRotulo('¿En qué mes?', mes.caja),
          ),
          conRotulo('De qué fue:', tema),
        ],
        leer() {
          const [nombre, quien] = [curso.value.trim(), de.value.trim()];
          const [cuantas, cual] = [numeroDe(horas.campo.value), tema.valor()];
          if (nombre.length < 3) return 'Escribe el nombre del curso.';
          if (!(cuantas >= 1)) return 'Escribe sus horas.';
          if (!cual) return 'Elige de qué fue.';
          return {
            curso: nombre,
            horas: cuantas,
            tema: cual,
            fecha: mes.valor(),
            ...(quien && { de: quien }),
            ...deQuien(persona),
          };
        },
      };
    },
  });

export const formaDeCompetencia = (
  { id, nombre, competencia }: PersonaEnPalabras,
  alAnotar: AlAnotar,
): HTMLFormElement =>
  armar({
    de: ['competencia', id],
    titulo: `¿Guardas lo que el despacho evalúa de ${nombre}?`,
    guardar: 'Guardar',
    hecho: 'Guardado.',
    alAnotar,
    llenar() {
      const texto = nodo('textarea', 'campo');
      texto.rows = 2;
      texto.placeholder = 'En una o dos líneas: qué puede llevar y qué le falta';
      texto.ariaLabel = `Lo que el despacho evalúa de ${nombre}`;
      texto.value = competencia?.texto ?? '';
      const nota =
        'Queda con tu nombre y la fecha de hoy. Lo ve quien administra la licencia y los socios.';
      return {
        campos: [nodo('p', 'nota', nota), texto],
        leer() {
          const dicho = texto.value.replace(/\s+/g, ' ').trim();
          return dicho && dicho.length < 12
            ? 'Escribe en una o dos líneas lo que evalúa el despacho.'
            : { id, competencia: dicho, habia: competencia?.texto ?? '' };
        },
      };
    },
  });
