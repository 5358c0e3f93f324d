// El aviso de privacidad y el correo de soporte, donde la aplicación junta o manda datos de alguien: cómo se leen y qué
// ofrecen, igual en todas partes.
import { CORREO } from '../app/cimientos/texto/comun/soporte.ts';
import { foto as deLaAyuda } from '../app/soporte/ayuda/principal/ejemplo.ts';
import type { Marco } from './marco.ts';

/**
 * Revisa el aviso plegado de ese lugar y lo deja abierto, a la vista:
 *
 *   await conSuAviso(marco, '#comentario-ayuda-pie', 'en Comentarios');
 */
export async function conSuAviso({ js, dice }: Marco, donde: string, lugar: string): Promise<void> {
  const [corto, aviso] = (await js(
    `varemo.ayuda().then(({ aviso }) => [aviso?.texto,
      (suyo => suyo?.checkVisibility() && {
        titulo: suyo.querySelector('summary').textContent,
        plegado: !suyo.open,
        texto: suyo.querySelector('.como-cuerpo .nota').textContent,
        botones: [...suyo.querySelectorAll('button.boton-texto')].map(uno => uno.textContent).join(),
      })(document.querySelector('${donde} .aviso-privacidad'))])`,
  )) as [string, { titulo: string; plegado: boolean; texto: string; botones: string } | null];
  dice(
    aviso?.titulo === 'Aviso de privacidad' &&
      aviso.plegado &&
      aviso.texto === corto &&
      aviso.botones === 'Ver el aviso completo',
    `${lugar}, el aviso de privacidad, plegado (${aviso?.titulo}: ${aviso?.texto.slice(0, 60)}…)`,
  );
  await js(cual => {
    const suyo = document.querySelector<HTMLDetailsElement>(`${cual} .aviso-privacidad`)!;
    suyo.open = true;
    suyo.scrollIntoView({ block: 'center' });
  }, donde);
}

/** El correo de ese lugar, con su nota y cómo copiarlo o escribirle. */
export async function elCorreo({ js, dice }: Marco, donde: string, nota: string): Promise<void> {
  const suyo = await js(cual => {
    const caja = document.querySelector(`${cual} .correo-soporte`);
    return {
      seVe: caja?.checkVisibility() === true,
      nota: caja?.querySelector(':scope > .nota')?.textContent ?? '',
      correo: caja?.querySelector('.correo-texto')?.textContent,
      botones: [...(caja?.querySelectorAll('button') ?? [])].map(uno => uno.textContent).join(),
    };
  }, donde);
  dice(
    suyo.seVe && suyo.nota === nota && suyo.correo === CORREO && suyo.botones === 'Copiar,Escribir',
    `a quién escribirle, con «Copiar» y «Escribir» (${suyo.nota} ${suyo.correo})`,
  );
}

/** Lo que se pidió abrir desde la última vez: en las fotos no se abre nada. */
export const loQueSeAbrio = (): string => deLaAyuda.ayudaAbierta.splice(0).join();
