// Seguir una dirección que escribió el asistente, desde donde esté:
//
//   siLaLee(boton, leyo => varemo.abrirFuentePregunta({ trabajo, id, leyo }))

import { seguirBoton } from '../../../cimientos/piezas/renderer/botones/globo.ts';
import { noSePudo, preguntaGlobo } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import type { Apertura } from '../../../cimientos/rutas/comun/registros.ts';

type PorLeer = NonNullable<Apertura['porConfirmar']>;

const pregunta = ({ direccion, sitio }: PorLeer): ActionQuestion => ({
  pregunta: `¿Abrir ${sitio}?`,
  texto: `Esa dirección la escribió el asistente, y no es oficial ni del OneDrive de esta auditoría. Ábrela sólo si la conoces, y si no lleva datos de tu cliente: ${direccion}`,
  boton: 'Abrirla',
});

type Pedir<T> = (leyo?: string) => Promise<T>;

/** Lo pide y, si lleva a un sitio que nadie conoce, lo pregunta en su botón: con el sí se pide otra vez. */
export async function siLaLee<T extends Apertura | null>(
  boton: HTMLElement,
  pedir: Pedir<T>,
  alAbrir: (dicho: T) => void = () => {},
): Promise<T> {
  const suBoton = seguirBoton(boton);
  const dicho = await pedir();
  const porLeer = dicho?.porConfirmar;
  const hoy = porLeer && suBoton();
  if (hoy)
    preguntaGlobo(hoy, pregunta(porLeer), async () => {
      const abierta = await pedir(porLeer.direccion);
      if (!abierta || abierta.error)
        throw noSePudo(abierta?.error ?? 'No se pudo abrir la página.');
      alAbrir(abierta);
    });
  return dicho;
}
