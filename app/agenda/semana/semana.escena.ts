// «Lo de tu semana»: quince auditorías en todos sus estados, cien, una semana sin nada y una que no llegó.

import { CUARENTA } from '../../../photo/despacho_grande.ts';
import { crearDice, type Escena, enLasDos, pantalla, type Sufijo } from '../../../photo/escena.ts';
import { ejemplo } from './comun/ejemplo.ts';
import type { WeekAudit } from './comun/registros.ts';
import { foto } from './principal/ejemplo.ts';

const revisa = crearDice('semana');
const YO = { personaId: 'p1', nombre: 'José Antonio Villalobos Ríos' };

/** Con nombres tan largos como los de verdad. */
const quince = (): WeekAudit[] =>
  ejemplo(15, new Date(), YO).map((una, i) => ({
    ...una,
    titulo: `${CUARENTA[(i * 7) % CUARENTA.length]!.nombre}, 2026`,
    vieja: i % 4 === 3 ? 'De su copia de hace 3 días' : null,
  }));

export const semana: Escena = {
  nombre: 'semana',
  abierta: true,
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const poner = async (auditorias: readonly WeekAudit[]) => {
      foto.semana = { auditorias, yo: YO };
      await js('refrescarSemana(true).then(() => null)');
    };
    const arriba = () => js(() => document.querySelector('#visor')!.scrollTo(0, 0));
    const detalle = await js(() => document.querySelector('#del-despacho-detalle')!.textContent);
    await js('abrirDespacho().then(() => null)');
    const todas = async (sufijo: Sufijo) => {
      await poner(quince());
      await arriba();
      await pantalla(corrida, 'semana-quince', 'Lo urgente', sufijo);
      await clicEn('#semana-urgente .fila-cabeza');
      await clicEn('[data-seccion-semana="firma"] > .fila-cabeza');
      await pantalla(corrida, 'semana-abierta', 'Lo que firmas', sufijo);
      await js(() => document.querySelector('[data-seccion-semana="firma"]')!.scrollIntoView());
      await pantalla(corrida, 'semana-lo-que-firmas', 'Lo que firmas', sufijo);
      await clicEn('[data-seccion-semana="firma"] > .fila-cabeza');
      await clicEn('[data-seccion-semana="correo"] > .fila-cabeza');
      await js(() => document.querySelector('[data-seccion-semana="correo"]')!.scrollIntoView());
      await pantalla(corrida, 'semana-correo', 'Listo para copiar en tu correo', sufijo);
      await clicEn('[data-seccion-semana="correo"] > .fila-cabeza');
      await arriba();
      await clicEn('#semana-urgente .fila-cabeza');
    };
    await enLasDos(corrida, todas, todas);
    await enLasDos(corrida, async sufijo => {
      await poner(ejemplo(100, new Date(), YO));
      await arriba();
      await pantalla(corrida, 'semana-cien', 'Lo urgente', sufijo);
      const ventanas = await js(
        () => document.querySelector('#semana')!.getBoundingClientRect().height / innerHeight,
      );
      revisa(ventanas <= 1.5, `con cien${sufijo}, cabe en ventana y media: ${ventanas.toFixed(2)}`);
      const [vence, cuentas] = await js(() =>
        ['[data-seccion-semana="vence"]', '#semana-pastillas'].map(
          cual => document.querySelector(cual)!.textContent!,
        ),
      );
      crearDice('arreglos4d')(
        /\d vencidas?/.test(cuentas!) && vence!.startsWith('Lo vencido y lo que vence esta semana'),
        `«Lo de tu semana», con lo ya vencido, lo dice en el título de sus fechas (${vence!.slice(0, 60)})`,
      );
      const urgentes = await js(() =>
        [...document.querySelectorAll('#semana-urgente .semana-auditoria-fila')]
          .filter(una => una.checkVisibility())
          .map(una => {
            const [nombre, abrir] = [
              '.semana-auditoria',
              '.semana-auditoria-cabeza > .boton-vidrio',
            ].map(cual => una.querySelector(cual)?.getBoundingClientRect());
            const enSuRenglon =
              abrir !== undefined &&
              Math.min(nombre!.bottom, abrir.bottom) - Math.max(nombre!.top, abrir.top) > 4;
            return enSuRenglon && !una.querySelector('.fila-cuerpo')?.checkVisibility();
          }),
      );
      revisa(
        urgentes.length === 5 && urgentes.every(Boolean),
        `lo urgente, plegado por auditoría: cinco a la vista, cada una con “Abrir” en su renglón${sufijo} (${urgentes})`,
      );
    });
    await poner(ejemplo(100, new Date(), YO).slice(8, 10));
    await pantalla(corrida, 'semana-sin-nada', 'no hay nada urgente');
    foto.semana = null;
    await js('refrescarSemana(true).then(() => null)');
    await js('salirDelDespacho()');
    await js(antes => {
      document.querySelector('#del-despacho-detalle')!.textContent = antes;
    }, detalle);
  },
};
