// Mejorar un papel terminado: la hoja con lo ya pedido, la versión de una persona ya comparada, lo que entró
// solo y lo que mejoró el equipo.
import { MEJORAS } from '../ejemplo_mejoras.ts';
import { enLasDos, recorrido } from '../marco.ts';

const SECCION = '[data-seccion="mejoras"] .plegable-boton';
const AVISO = '#aviso-mejoras .aviso-cabeza';

export const mejorar = recorrido({ nombre: 'mejorar' }, async marco => {
  const { js, clicEn, dice, foto, hasta, lee, panel, revisa } = marco;
  await panel({ mejoras: MEJORAS });
  /** Se lee ahí, y se fotografía. */
  const toma = async (nombre: string, donde: string, texto: string) => {
    const visto = await lee(donde);
    dice(visto?.seVe && visto.texto.includes(texto), `${nombre}: se lee “${texto}”`);
    await revisa(nombre);
    await foto(nombre);
  };

  await clicEn('[data-seccion="revisar"] .plegable-boton');
  await clicEn('#revisar-filas [data-estado="listo"] .boton-mejorar');
  await hasta(`document.querySelector('#mejora-comentarios > :nth-child(2)')`);
  const pedidas = await js(() =>
    [...document.querySelectorAll('#mejora-comentarios > *')].map(uno => uno.textContent!),
  );
  dice(
    pedidas.length === 2 &&
      pedidas[0]!.startsWith('Separa las partidas en tránsito') &&
      pedidas[1]!.includes('Sirve para todas las empresas'),
    `lo que ya se pidió, primero lo más nuevo, y a dónde fue: ${pedidas.join(' · ')}`,
  );
  await enLasDos(marco, async sufijo => {
    await toma(`mejorar${sufijo}`, '#mejora', 'Guardar para la rutina');
    await clicEn('#mejora-yo');
    await hasta(`document.querySelector('#mejora-cambios').checkVisibility()`);
    await toma(`mejorar-yo${sufijo}`, '#mejora-cambios', 'Lo que cambió · 6');
    await clicEn('#mejora-cerrar');
    await clicEn('#revisar-filas [data-estado="listo"] .boton-mejorar');
    await hasta(`document.querySelector('#mejora').checkVisibility()`);
  });
  await js(() => {
    document.querySelector<HTMLTextAreaElement>('#mejora-texto')!.value = 'Pon la fecha del corte.';
  });
  await clicEn('#mejora-ya');
  await toma('mejorar-ya', '#mejora .pregunta-quita', 'Mejora para “Memorándum');
  await clicEn('#mejora .pregunta-quita .boton-texto');
  await clicEn('#mejora-cerrar');
  await clicEn('[data-seccion="revisar"] .plegable-boton');

  await clicEn(AVISO);
  await toma('mejorar-entro', '#aviso-mejoras', 'Se probó con');
  await clicEn(AVISO);
  await clicEn(SECCION);
  await js(() => document.querySelector('#lista-mejoras')!.scrollIntoView());
  await toma('mejorar-equipo', '#lista-mejoras', 'lo pidió para la rutina');
});
