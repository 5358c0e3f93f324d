// Lo que el panel enseña de las carpetas con que se dio de alta la auditoría.

import type { Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';

export interface DeLasCarpetas {
  /** Las que el equipo no ve, porque no están en OneDrive. */
  fuera: CarpetaFuera[] | null;
  /** Las que hoy no se encuentran, o no contestan. */
  perdidas: CarpetaPerdida[] | null;
  /** Lo copiado de la carpeta que se cambió por otra, si nadie ha dicho de quién era. */
  deAntes: CopiaDeAntes | null;
}

export interface CopiaDeAntes {
  rol: Rol;
  /** Cómo se llamaban las de antes. */
  carpetas: string[];
  archivos: number;
}

export interface CarpetaFuera {
  rol: Extract<Rol, 'cliente' | 'legajo'>;
  ruta: string;
}

export interface CarpetaPerdida {
  rol: Rol;
  /** Está, pero su disco o su nube no contesta, o ya no tiene nada. */
  callada?: true;
}

const CUAL: Record<Rol, string> = {
  cliente: 'la carpeta del cliente',
  equipo: 'la carpeta de tu equipo',
  legajo: 'el legajo del año pasado',
};

export function avisoDeAntes({ rol, carpetas, archivos }: CopiaDeAntes) {
  const cuantos = archivos === 1 ? '1 archivo' : `${archivos.toLocaleString('es-MX')} archivos`;
  return {
    titulo: '¿Lo copiado de la carpeta de antes era de otro cliente?',
    texto:
      `Se cambió ${CUAL[rol]}. Lo que ya se había copiado de ${enumerar(carpetas.map(una => `“${una}”`))} (${cuantos}) se ` +
      'guardó aparte, por si un papel lo cita. Si era de otro cliente, bórralo.',
  };
}

export const BORRAR_DE_ANTES: ActionQuestion = {
  pregunta: '¿Borrar esas copias?',
  boton: 'Borrarlas',
  texto: 'Se borran de esta compu. Los papeles que las citan dirán que eran de otro cliente.',
  renglones: [
    { etiqueta: 'Vuelta atrás', texto: 'No la hay. Los archivos originales no se tocan.' },
  ],
};
export const DEJAR_DE_ANTES: ActionQuestion = {
  pregunta: '¿Son de este cliente?',
  boton: 'Que se queden',
  texto: 'Se quedan aparte en esta compu: los papeles que las citan todavía las abren.',
};

/** Lo ya copiado sigue aquí: se dice qué falta y cómo seguir, y nada se detiene. */
export function avisoPerdidas(perdidas: readonly CarpetaPerdida[]) {
  const cuales = perdidas.map(({ rol }) => CUAL[rol]);
  const calladas = perdidas.every(({ callada }) => callada);
  const varias = perdidas.length > 1;
  const n = varias ? 'n' : '';
  const la = `l${perdidas.some(({ rol }) => rol === 'legajo') ? 'o' : 'a'}${varias ? 's' : ''}`;
  const pasa = calladas
    ? `no contesta${n}, o ya no tiene${n} nada: revisa su disco, tu nube o tu red`
    : `ya no está${n} donde ${la} elegiste: quizá ${la} movieron, o falta conectar su disco`;
  return {
    titulo: calladas ? `No contesta${n} ${enumerar(cuales)}` : `No encuentro ${enumerar(cuales)}`,
    texto:
      `${enumerar(cuales).replace(/^./, letra => letra.toUpperCase())} ${pasa}. ` +
      `Lo que ya se había copiado sigue aquí, y puedes seguir trabajando. Si ahora está${n} en otro lugar, vuelve a elegir${la}.`,
    botones: perdidas.map(({ rol }) => (varias ? `Elegir ${CUAL[rol]}` : `Volver a elegir${la}`)),
  };
}

const QUE = { cliente: 'la carpeta del cliente', legajo: 'el legajo' };

/** Lo que se dice de ellas, con el botón de cada una. */
export function avisoFuera(carpetas: readonly CarpetaFuera[]) {
  const varias = carpetas.length > 1;
  const lo = varias ? 'los' : carpetas[0]!.rol === 'legajo' ? 'lo' : 'la';
  const que = carpetas.map(({ rol }) => QUE[rol]);
  return {
    titulo: `Tu equipo no ve ${varias ? `${carpetas.length} carpetas` : enumerar(que)}`,
    texto:
      `Tu equipo no ve ${que.join(' ni ')}: no ${varias ? 'están' : 'está'} en OneDrive. ` +
      `Muéve${lo} a OneDrive y vuelve a elegir${lo} aquí, para que ${lo} vean todos. Mientras, nada se detiene.`,
    botones: carpetas.map(({ rol }) => {
      if (!varias) return `Volver a elegir${lo}`;
      return rol === 'legajo' ? 'Elegir el legajo' : 'Elegir la del cliente';
    }),
  };
}
