// Las auditorías del despacho arriba del alta, unirse a una, la que cambió de lugar y cambiarle el nombre.

import { foto } from '../../app/auditorias/lista/principal/ejemplo.ts';
import type { FirmAuditRow, TeamNoteCheck } from '../../app/cimientos/nucleo/comun/alta.ts';
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { foto as deLigas } from '../../app/fuentes/ligas/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { EMPRESA, enLaAbierta } from '../ejemplos.ts';
import { type Escena, enLasDos, hasta, pantalla } from '../escena.ts';

const fila = (nombre: string, mas: Partial<FirmAuditRow> = {}): FirmAuditRow => ({
  ...{ nombre, identidad: nombre, ejercicio: '2025', personas: [], mia: false, trabajo: null },
  ...mas,
});
const CARPETA = { rel: 'Equipo/Muestra', nombre: 'Comercial Muestra', lugar: 'OneDrive › Equipo' };
const FILAS = [
  fila('Comercial Muestra, S.A. de C.V.', {
    ejercicio: '2026',
    personas: ['Laura Medina', 'Irene Soto'],
    carpetas: [CARPETA],
  }),
  fila('Constructora y Arrendadora Modelo del Pacífico, S. de R.L. de C.V.'),
  fila('Distribuidora Ejemplo', { mia: true, trabajo: '/ejemplo/Distribuidora Ejemplo' }),
  fila('Servicios Modelo', { personas: ['Laura Medina'] }),
  fila('Transportes Prueba'),
];
/** Cómo va la de un equipo al que alguien se une, y lo que se lee. */
const NOTAS: [string, string, TeamNoteCheck][] = [
  [
    'otra',
    'Ésa no es su carpeta del equipo',
    { estado: 'otra_carpeta', otras: ['Servicios Modelo'] },
  ],
  ['espera', 'todavía no llega a tu compu', { estado: 'no_llega' }],
  [
    'lista',
    'Te unes a',
    {
      estado: 'ok',
      vista: {
        ...{ preparada: true, visitas: true, hechos: 12 },
        carpetas: { cliente: null, legajo: null },
      },
    },
  ],
];
const APLICACION = '0a1b2c3d-0000-1111-2222-333344445555';

export const despacho: Escena = {
  nombre: 'despacho',
  async tomar(corrida) {
    const { js } = corrida;
    await enLasDos(corrida, async sufijo => {
      foto.delDespacho = FILAS.filter(({ mia }) => !mia);
      foto.propias = FILAS.filter(({ mia }) => mia);
      await js('abrirAltaCon()');
      await hasta(js, `document.querySelectorAll('.del-despacho').length === ${FILAS.length}`);
      await pantalla(corrida, 'despacho', 'Las auditorías de tu despacho', sufijo);
      foto.equipo = '/OneDrive - Ejemplo/Equipo/Comercial Muestra';
      for (const [cual, dice, nota] of NOTAS) {
        foto.nota = nota;
        await js('abrirAltaCon()');
        await js(`document.querySelector('.del-despacho .boton-vidrio').click()`);
        await hasta(
          js,
          `document.querySelector('#alta-union section')?.dataset.estado === '${nota.estado}'`,
        );
        await pantalla(corrida, `despacho-${cual}`, dice, sufijo);
      }
      Object.assign(foto, { delDespacho: [], propias: [] });
      await js(suya => window.abrirAltaCon(suya, { seMudo: true }), {
        empresa: 'Comercial Muestra',
        ejercicio: '2026',
      });
      await pantalla(corrida, 'despacho-mudada', 'Esta auditoría cambió de lugar.', sufijo);
      await js("mostrar('asistente')");

      await enLaAbierta(js, async () => {
        delPanel.visor = PANEL;
        await js('varemo.visor().then(pintarVisor)');
        foto.ocupada = 'papel';
        await js(`document.getElementById('cambiar-nombre').click()`);
        await js(
          nombre => {
            document.querySelector<HTMLInputElement>('#renombrar-nombre')!.value = nombre;
          },
          EMPRESA.replace('Abarrotes y Bebidas', 'Bebidas y Abarrotes'),
        );
        await pantalla(corrida, 'despacho-nombre', 'Cambia sólo el nombre que se ve.', sufijo);
        await js(`document.getElementById('renombrar-cambiar').click()`);
        await hasta(js, `document.getElementById('renombrar-cambiar').hidden`);
        await pantalla(corrida, 'despacho-nombre-espera', 'Esperando a que termine', sufijo);
        await js(`document.getElementById('renombrar-cancelar').click()`);
        delPanel.visor = null;
        await js('varemo.visor().then(pintarVisor)');
      });

      deLigas.estado = { aplicacion: APLICACION, directorio: APLICACION, conectado: false };
      await js(() => window.abrirCuentaEn('OneDrive del despacho'));
      // En las fotos todas las partes están abiertas, y la de Claude crece al llegar lo suyo.
      await hasta(
        js,
        `/Cambiar de cuenta/.test(document.querySelector('#cuenta-cuerpo').innerText)`,
      );
      await js(() =>
        [...document.querySelectorAll('#cuenta-cuerpo h3')]
          .find(titulo => titulo.textContent === 'OneDrive del despacho')!
          .scrollIntoView(),
      );
      await pantalla(corrida, 'despacho-onedrive', 'OneDrive del despacho', sufijo);
      await js(`document.getElementById('cuenta-cerrar').click()`);
    });
  },
};
