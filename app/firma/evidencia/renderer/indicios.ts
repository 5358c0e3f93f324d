// «Lo que proponen las pólizas», dentro de los riesgos: cada propuesta va a la matriz o se descarta con su porqué.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  ponerLista,
  ponerTextoCortable,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { filaRevisada, quienMira } from '../../piezas/renderer/fila.ts';
import { type FilaDeIndicio, type Indicios, notaDeIndicios } from '../comun/indicios.ts';
import { LARGO_PORQUE } from '../comun/puente.ts';
import { type Decision, decidirEn } from './decidir.ts';

const LISTA = 'Lo que proponen las pólizas';
const A_LA_VISTA = 3;

type Accion = 'matriz' | 'descartar';

const preguntaDe = (
  accion: Accion,
  { riesgo, propuesta }: FilaDeIndicio,
): Omit<Decision, 'mandar' | 'listo' | 'clase' | 'faltaNombre'> =>
  accion === 'matriz'
    ? {
        pregunta: '¿Llevarlo a la matriz de riesgos?',
        texto: `Queda como un riesgo de la matriz, con tu nombre: “${propuesta}”. Lo que le responde y su conclusión se deciden como en cualquier riesgo.`,
        boton: 'Llevar a la matriz',
      }
    : {
        pregunta: '¿Descartar esta propuesta?',
        texto:
          'Queda con tu porqué y tu nombre, a la vista de quien firma. La matriz de riesgos no cambia.',
        boton: 'Descartar',
        peligro: true,
        caja: {
          lugar: 'Por qué no va a la matriz: qué se revisó de esas pólizas.',
          nombre: `Por qué se descarta “${riesgo}”`,
          alto: 2,
          largo: LARGO_PORQUE,
          minimo: 15,
          falta: 'Escribe por qué no va a la matriz, en una frase: qué se revisó de esas pólizas.',
        },
      };

const LISTO = {
  matriz: 'Ya está en la matriz de riesgos.',
  descartar: 'Descartada, con tu porqué.',
} as const;

const leToca = (): boolean => !soloVer && !auxiliarEnEquipo() && !yaCerrada();

/** Lo que se lee donde no se decide. */
const quienDecide = (): string | null => {
  if (yaCerrada()) return null;
  const quien = soloVer ? 'quien la lleva, en su compu' : 'el encargado o el socio de la auditoría';
  return `Lo propone Varemo con el puntaje de las pólizas: lo decide ${quien}.`;
};

function filaDeIndicio(uno: FilaDeIndicio): HTMLElement {
  const botones = nodo('span', 'indicio-botones');
  const abrir = (accion: Accion) => () => {
    const panel = decidirEn(textos, botones, {
      ...preguntaDe(accion, uno),
      clase: 'indicio-pregunta',
      faltaNombre: 'Escribe tu nombre: queda quién lo decidió.',
      mandar: (porque, en) =>
        varemo.decidirIndicio({ ...en, clave: uno.clave, accion, porque, vio: uno.vio }),
      listo: LISTO[accion],
    });
    if (panel) panel.dataset.clave = uno.clave;
  };
  con(
    botones,
    boton('boton-acento', 'Llevar a la matriz', abrir('matriz')),
    boton('boton-vidrio peligro', 'Descartar', abrir('descartar')),
  );
  const decide = leToca();
  const nota = uno.decidir && !decide ? quienDecide() : uno.nota;
  const fila = filaRevisada(
    'semaforo',
    LISTA,
    { ...uno, titulo: uno.riesgo, nota },
    uno.decidir && decide && botones,
  );
  const textos = fila.querySelector<HTMLElement>('.textos')!;
  fila.dataset.clave = uno.clave;
  return fila;
}

export function pintarIndicios(suyos: Indicios | null): void {
  ponerOculto($('#riesgos-indicios')!, !suyos);
  if (!suyos) return;
  ponerTextoCortable($('#indicios-nota'), notaDeIndicios(suyos, leToca()));
  ponerTexto($('#indicios-desde')!, suyos.desde);
  const clave = ({ clave: suya }: FilaDeIndicio) => suya;
  const como = { clave, fila: filaDeIndicio, con: quienMira() };
  ponerLista($('#indicios-filas')!, suyos.filas, como, 'indicios', A_LA_VISTA);
}
