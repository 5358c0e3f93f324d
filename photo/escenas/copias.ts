// Las carpetas de una auditoría mientras se copian: la preparación, la pastilla de la barra, y lo que se dice
// cuando no caben, no se dejan leer o la copia no terminó.
import { avanceVacio } from '../../app/auditorias/copias/comun/avance.ts';
import type { Pesos } from '../../app/auditorias/copias/comun/espacio.ts';
import type { CopiaDeFondo } from '../../app/auditorias/copias/comun/fondo.ts';
import { foto as deCopias } from '../../app/auditorias/copias/principal/ejemplo.ts';
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, hasta, pantalla } from '../escena.ts';

const { trabajo } = PANEL;
const NUBE = '/Users/ana/Library/CloudStorage/OneDrive-Despacho/Clientes';
const CARPETAS = {
  trabajo,
  cliente: `${NUBE}/Distribuidora Ejemplo`,
  equipo: `${NUBE}/Equipo/Distribuidora Ejemplo 2026`,
  legajo: '/Users/ana/Documents/Legajos/Distribuidora Ejemplo 2025',
};

const pesa = (archivos: number, bytes: number, libres: number) => ({
  ...{ pesar: true as const, archivos, bytes, faltan: { archivos, bytes } },
  en_la_nube: { archivos, bytes },
  libre: { copia: libres, original: libres, mismo_disco: true },
});
const pesos = (libres: number): Pesos => ({
  equipo: pesa(84, 120e6, libres),
  legajo: pesa(212, 340e6, libres),
  cliente: pesa(1279, 1.9e9, libres),
});
const bien = (archivos: number, no_van: { archivo: string; por: string }[] = []) => ({
  ...{ ok: true, resultado: { archivos, no_van }, error: null, sinPermiso: false, ocupada: false },
});

const VA: CopiaDeFondo = {
  ...avanceVacio(),
  ...{ trabajo, rol: 'cliente', estado: 'copiando' },
  ...{ hechos: 437, total: 1279, bytes: 640e6, totalBytes: 1.9e9 },
  ...{ archivo: 'Bancos/Estados de cuenta 2026 (completo).pdf', tamano: 90e6, leido: 12e6 },
  ...{ deLaNube: true, nube: { archivos: 842, bytes: 1.2e9 } },
};
const FALLO: CopiaDeFondo = {
  ...VA,
  estado: 'fallo',
  error: 'Se llenó el disco. Libera espacio y vuelve a copiar.',
};

export const copias: Escena = {
  nombre: 'copias',
  async tomar(corrida) {
    const { js } = corrida;
    const preparar = (retoma: boolean) =>
      js(([datos, si]) => void window.preparar(datos, si), [CARPETAS, retoma] as const);
    const pasa = (copia: CopiaDeFondo) => js(suya => window.cambioLaCopia(suya), copia);
    const dice = (texto: string) =>
      hasta(js, `document.getElementById('vista-preparar').innerText.includes('${texto}')`);
    const alPicar = (id: string) => corrida.clicEn(`#${id}`);

    await enLasDos(corrida, async sufijo => {
      deCopias.pesos = pesos(2e9);
      await preparar(false);
      await dice('No alcanza el espacio');
      await pantalla(corrida, 'preparar-no-cabe', 'No alcanza el espacio', sufijo);

      deCopias.pesos = pesos(80e9);
      const por = 'su nombre no se puede usar en esta compu';
      deCopias.copias = {
        equipo: bien(84, [{ archivo: 'Balanza: final.xlsx', por }]),
        legajo: { ...bien(0), ok: false, sinPermiso: true, error: 'Tu Mac no deja…' },
      };
      await preparar(true);
      await hasta(js, `!document.getElementById('preparar-entrar').disabled`);
      await pasa(VA);
      await js(va => window.avanzoLaCopia(va), VA);
      await pantalla(corrida, 'preparar', 'Copiando:', sufijo);

      delPanel.visor = { ...PANEL, copiaInicial: { trabajo, rol: 'cliente', estado: 'copiando' } };
      await alPicar('preparar-entrar');
      await js('varemo.visor().then(pintarVisor)');
      await pasa(VA);
      await alPicar('aviso-copia');
      await pantalla(corrida, 'copia-en-curso', '437', sufijo);
      await alPicar('aviso-copia');
      await pasa(FALLO);
      await alPicar('aviso-copia');
      await pantalla(corrida, 'copia-fallo', 'Se llenó el disco.', sufijo);
      await alPicar('aviso-copia');
      await pasa({ ...VA, estado: 'lista', ok: true });
    });
    Object.assign(deCopias, { copias: {}, pesos: null });
    delPanel.visor = null;
  },
};
