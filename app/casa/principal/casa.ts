// La casa armada: los temas, y junto lo que cada uno da.
import type { Base } from '../../cimientos/nucleo/principal/base.ts';
import type { TrabajoEnCurso } from '../../cimientos/nucleo/principal/despierta.ts';
import type { Ritmo } from '../../cimientos/nucleo/principal/reloj.ts';
import type { Todos } from '../../cimientos/nucleo/principal/tema.ts';
import type { Lectores } from '../../cimientos/panel/principal/vuelta.ts';
import type { Respuestas } from '../../cimientos/puente/comun/tabla.ts';
import type { ComoSalir } from '../../compu/faltas/principal/mover.ts';
import { queCumplen } from '../../compu/guia/principal/tuyo.ts';
import type { PUENTE } from '../comun/puente.ts';
import { armar, deCadaTema, junto } from './armar.ts';
import { TEMAS } from './temas.ts';

// Se leen con la casa: un archivo abre antes que tres.
export { arrancar } from '../../cimientos/nucleo/principal/arranque.ts';
export { PUENTE } from '../comun/puente.ts';

type Temas = typeof TEMAS;
/** Lo que algún tema cuenta de su trabajo en curso. */
type Contado = {
  [N in keyof Temas]: ReturnType<Temas[N]>['da'] extends { trabajo(): infer Suyo }
    ? keyof Suyo
    : never;
}[keyof Temas];

/** `salida`: cómo se cierra la aplicación para abrirse desde otro lugar. */
export function armarCasa(base: Base, salida: ComoSalir) {
  const dan: Todos['dan'] = clase => deCadaTema(casa, TEMAS, clase);
  let claves: Lectores | null = null;
  const todos = {
    dan,
    claves(): Lectores {
      claves ??= junto(casa, TEMAS, 'claves');
      return claves;
    },
  };
  const casa = armar(TEMAS, { base, salida, todos });

  // Si algo de la tabla se queda sin contestar, aquí no compila.
  const respuestas: Respuestas<typeof PUENTE> = junto(casa, TEMAS, 'respuestas');
  // Lo que nadie cuenta se perdería al salir sin decirlo, y la compu se dormiría a la mitad.
  ({}) as Record<Contado, unknown> satisfies Record<keyof TrabajoEnCurso, unknown>;
  const ejemplos: Partial<typeof respuestas> = junto(casa, TEMAS, 'ejemplo');
  return {
    auditorias: casa.auditorias,
    letra: casa.letra,
    panel: casa.panel,
    actualizador: casa.actualizar.actualizador,
    respuestas: queCumplen(respuestas, casa.guia.pasoHecho),
    /** Lo que se contesta en su lugar mientras la aplicación se fotografía. */
    ejemplos: queCumplen(ejemplos, casa.guia.pasoHecho),
    dan,
  };
}

/** Todo lo que corre solo, junto. */
export function unRitmo(ritmos: readonly Partial<Ritmo>[]): Ritmo {
  const juntar = (cual: keyof Ritmo) => ritmos.flatMap(suyo => suyo[cual] ?? []);
  return {
    alAbrir: juntar('alAbrir'),
    cada: juntar('cada'),
    alDespertar: juntar('alDespertar'),
  };
}
