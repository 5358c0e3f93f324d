// «Del despacho»: mientras se traen, quince auditorías, ninguna todavía, y cuando no se pudieron traer.
import { comoTrabajo } from '../../app/cimientos/nucleo/principal/estado.ts';
import type { CopyListing, QuienMiraLaTabla } from '../../app/distancia/copias/comun/registros.ts';
import { paraTabla } from '../../app/distancia/copias/comun/tabla.ts';
import { despachoGrande } from '../ejemplo_despacho.ts';
import {
  type Corrida,
  crearDice,
  type Escena,
  enLasDos,
  hasta,
  lee,
  pantalla,
  revisada,
  type Sufijo,
} from '../escena.ts';

/** La primera vez tarda: lo dice con su círculo y, pasados unos segundos, por qué y cuánto lleva. */
async function trayendo(corrida: Corrida): Promise<void> {
  const { js, foto } = corrida;
  const dice = crearDice('unirse14');
  const quietos = () => js<string[]>('EsperaViva.quietos()');
  // El reloj es de la escena: nadie espera cinco segundos a que algo tarde.
  await js(() => {
    const { setTimeout: deVerdad } = window;
    const yaTardo = new Promise<void>(listo => Object.assign(window, { tardar: listo }));
    window.setTimeout = ((f: () => void, ms: number) =>
      ms === 5000 ? void yaTardo.then(f) : deVerdad(f, ms)) as typeof setTimeout;
    window.pintarDespacho(null);
    window.setTimeout = deVerdad;
  });
  await hasta(js, `document.querySelector('#despacho-cargando [data-espera]')`);
  const trae = await lee(js, '#despacho-cargando');
  dice(
    trae?.seVe &&
      trae.texto === 'Trayendo las auditorías del despacho…' &&
      (await quietos()).length === 0,
    `mientras se traen, lo dice con su círculo que gira (${trae?.texto})`,
  );
  await revisada(corrida, 'unirse14-todas-trayendo', 'Todas las auditorías, trayéndolas');
  await js(() => {
    const ahora = Date.now;
    Date.now = () => ahora() + 6000;
    (window as unknown as { tardar(): void }).tardar();
  });
  const cuenta = `document.querySelector('#despacho-cargando .nota')?.dataset.esperaLleva`;
  await hasta(js, cuenta);
  const [lleva, tarda] = [await js<string>(cuenta), await lee(js, '#despacho-tarda')];
  dice(
    /^lleva \d+ s$/.test(lleva) &&
      tarda?.texto ===
        'Varemo baja de la nube de tu despacho la copia de cada auditoría: la primera vez tarda más.',
    `si tarda, por qué y cuánto lleva (${lleva}: ${tarda?.texto})`,
  );
  await foto('unirse14-todas-tarda');

  await js('abrirDespacho().then(() => null)');
  const otraVez = await js(() => {
    window.salirDelDespacho();
    void window.abrirDespacho();
    const tabla = document.getElementById('despacho-tabla')!;
    return {
      filas: tabla.querySelectorAll('.fila-despacho').length,
      cargando: document.getElementById('despacho-cargando') !== null,
      trae: tabla.ariaBusy === 'true',
    };
  });
  dice(
    otraVez.filas > 0 && !otraVez.cargando && otraVez.trae,
    `la segunda vez sale al momento con las últimas, mientras trae las nuevas (${JSON.stringify(otraVez)})`,
  );
  await hasta(js, `!document.getElementById('despacho-tabla').ariaBusy`);
}

export const delDespacho: Escena = {
  nombre: 'del-despacho',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const ahora = Date.now();
    const pinta = (r: CopyListing | null, quien: QuienMiraLaTabla = {}) =>
      js(t => window.pintarDespacho(t), paraTabla(r, ahora, quien));
    const grande = despachoGrande(ahora);
    const { empresa, ejercicio } = grande.vistas![0]!;
    const detalle = await js(() => document.querySelector('#del-despacho-detalle')!.textContent);
    await js('abrirDespacho().then(() => null)');
    await trayendo(corrida);
    const todas = async (sufijo: Sufijo) => {
      await pinta(grande, {
        ...{ decide: true, yo: 'p1', compu: 'c90' },
        mias: { [`${empresa}:${ejercicio}`]: comoTrabajo('/trabajo') },
      });
      await pantalla(corrida, 'despacho-todas', 'La llevan', sufijo);
      await clicEn('#despacho-archivadas > button');
      await js(() => document.querySelector('#despacho-archivadas')!.scrollIntoView());
      await pantalla(corrida, 'despacho-archivadas', 'Legajo cerrado', sufijo);
      await clicEn('#despacho-archivadas > button');
      await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
    };
    await enLasDos(corrida, todas, todas);
    await pinta({ ...grande, sin_red: true, error: 'no contesta' });
    await pantalla(corrida, 'despacho-sin-red', 'La nube no contesta:');
    await pinta({ copia: true, vistas: [] });
    await pantalla(corrida, 'despacho-ninguna', 'Todavía ninguna compu');
    await pinta(null);
    await pantalla(corrida, 'despacho-falla', 'Volver a revisar');
    await pinta({ copia: false }, { prende: true });
    await pantalla(corrida, 'despacho-apagada', 'Prenderla en Tu cuenta');
    await js('salirDelDespacho()');
    await js(antes => {
      document.querySelector('#del-despacho-detalle')!.textContent = antes;
    }, detalle);
  },
};
