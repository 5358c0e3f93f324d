// Lo que la persona le contesta al asistente: sus tarjetas, los pendientes y la ficha de la empresa.
import { citado } from '../../../texto/comun/comillas.ts';
import { type Acciones, type CorreSola, quienAplica, SE_DETIENE } from './frases.ts';

const DE_LA_FICHA = 'Se puede quitar después, desde “Lo que entró a la ficha”.';

interface Pendiente {
  id: string;
  recomendacion: string;
}
const comoRespuesta = ({ id, recomendacion }: Pendiente) =>
  `Queda como tu respuesta a ${id}, con tu nombre: ${recomendacion}`;

/** Quien dice que sí lee otra vez lo que se anota: la tarjeta puede haber quedado fuera de la vista. */
export const seAnota = (cosas: readonly string[]) => ({
  pregunta: cosas.length === 1 ? '¿Anotarlo?' : `¿Anotar estas ${cosas.length} cosas?`,
  boton: cosas.length === 1 ? 'Anotarlo' : 'Anotarlas',
  cosas,
});

export const deLasRespuestas = {
  contestar: ({ rotulo, recomendacion }: { rotulo: string; recomendacion?: string | null }) => ({
    asistente: true,
    pregunta: `¿Contestar ${citado(rotulo)}?`,
    boton: `Contestar ${citado(rotulo)}`,
    texto: recomendacion
      ? `Aceptas lo que recomienda: ${recomendacion}`
      : 'Queda anotada tu respuesta, y con ella puede ponerse a trabajar.',
    vuelta: 'Queda anotada con tu nombre. Si cambias de opinión, escríbele en el chat.',
  }),
  anotar: ({ cosas }: { cosas: readonly string[] }) => ({
    ...seAnota(cosas),
    asistente: true,
    texto: 'Queda con tu nombre:',
    vuelta: 'Si cambias de opinión, escríbele en el chat.',
  }),
  fichaSi: ({ dice }: { dice: string }) => ({
    asistente: true,
    pregunta: '¿Agregarlo a la ficha?',
    boton: 'Agregarlo a la ficha',
    texto: 'Se escribe en la ficha de la empresa en este momento, con tu nombre.',
    cosas: [dice],
    vuelta: DE_LA_FICHA,
  }),
  avisoAsi: ({ tipo = 'evidencia' }: { tipo?: 'evidencia' | 'norma' } = {}) => ({
    asistente: true,
    pregunta: `¿Te quedas con lo que dice la ${tipo}?`,
    boton: `Quedarme con la ${tipo}`,
    texto: 'Lo que se pidió no se aplica.',
    vuelta: 'Queda anotada con tu nombre. Se puede volver a pedir, con su fundamento.',
  }),
  fichaPedir: () => ({
    asistente: true,
    pregunta: '¿Pedírselas al asistente?',
    boton: 'Pedírselas',
    texto:
      'Revisa las que siguen en los mapas: las de prueba fuerte las agrega solas a la ficha, con su fuente, y las que te tocan a ti te las pregunta.',
    vuelta: SE_DETIENE,
  }),
  fichaBien: ({ dice }: { dice: string }) => ({
    pregunta: '¿Confirmarlo en la ficha?',
    boton: 'Confirmarlo',
    texto: 'Ya está en la ficha: queda confirmado, con tu nombre.',
    cosas: [dice],
    gasta: 'No gasta de tu límite: al asistente no le llega nada.',
    vuelta: DE_LA_FICHA,
  }),
  asiPendiente: ({ sola = true, ...pendiente }: Pendiente & { sola?: CorreSola }) => ({
    pregunta: '¿Contestar “Así”?',
    boton: 'Contestar “Así”',
    texto: comoRespuesta(pendiente),
    gasta: sola
      ? 'No gasta ahora: la aplica la rutina del día.'
      : `No gasta ahora: se aplica cuando pidas ${quienAplica(sola)}.`,
    vuelta: 'Mientras no se aplique, la puedes cambiar por otra.',
  }),
  asiPlantilla: (pendiente: Pendiente) => ({
    pregunta: '¿Usar la corregida?',
    boton: 'Usar la corregida',
    texto: comoRespuesta(pendiente),
    gasta: 'No gasta: la pone la app en este momento, sin el asistente.',
    vuelta:
      'La de esta auditoría queda guardada aparte, con sus cambios: para regresarla, platícalo.',
  }),
  apartadoNoSeUsa: ({ id, sola = true }: { id: string; sola?: CorreSola }) => ({
    pregunta: '¿No usarlo?',
    boton: 'No usarlo',
    texto: `Se queda apartado: ningún asistente lo abre y ningún papel lo usa. Queda como tu respuesta a ${id}, con tu nombre.`,
    gasta: `No gasta ahora: la copia nueva se la pide al cliente ${quienAplica(sola)}.`,
    vuelta: 'Si después ves que sí sirve, platícalo y se usa.',
  }),
  leerYa: ({ aparte = false }: { aparte?: boolean } = {}) =>
    aparte
      ? {
          pregunta: '¿Que lo lea ya?',
          boton: 'Que lo lea ya',
          texto: 'Lo lee en cuanto acabe el paso en que va, antes de seguir con lo demás.',
          vuelta: 'Lo que corre aparte sigue trabajando.',
        }
      : {
          pregunta: '¿Interrumpirlo?',
          boton: 'Interrumpirlo',
          texto:
            'Corta el paso en que va y lee tu mensaje en seguida. Lo que llevaba en ese paso puede tener que repetirlo.',
          vuelta: 'Lo que cortó no sigue solo: se lo puedes volver a pedir.',
        },
} satisfies Acciones;
