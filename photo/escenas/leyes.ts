// Las leyes y las normas: la pregunta de la primera vez, su hoja con lo que cambió, y una cita por verificar.

import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { tarjetaDe } from '../../app/dudas/tarjetas/principal/leer.ts';
import { edicionDe, tipoDe } from '../../app/fuentes/leyes/comun/libros.ts';
import type { LawsState, Mia } from '../../app/fuentes/leyes/comun/registros.ts';
import { normasAbiertas } from '../../app/fuentes/leyes/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Corrida, crearDice, type Escena, enLasDos, hasta, pantalla } from '../escena.ts';

const libro = (id: string, nombre: string): Mia => ({
  ...{ id: id.repeat(12), nombre, archivo: `${id.repeat(12)} - ${nombre}` },
  ...{ tipo: tipoDe(nombre), edicion: edicionDe(nombre), sha256: id.repeat(64) },
  subido: new Date(Date.now() - 3 * 86_400_000).toISOString(),
});

const BAJADAS: Partial<LawsState> = {
  ...{ eleccion: 'fiscal', estados: ['sonora'], obligatorios: ['jalisco'] },
  ...{
    texto: '3 novedades · revisadas hoy a las 7:03 a. m.',
    corto: '3 novedades · hoy 7:03 a. m.',
  },
  ...{ resumen: { archivo: 'novedades.md' }, ocupa: 'Ocupan 627 MB en tu compu.' },
  mias: [libro('a', 'NIF 2026.pdf'), { ...libro('b', 'Código de Ética.pdf'), delEquipo: true }],
  sinNif: null,
  huecos: [
    {
      ...{ estado: 'jalisco', nombre: 'Jalisco', corto: 'Código Fiscal' },
      ...{ motivo: 'atrasada', fecha: '2023-06-10' },
    },
  ],
};

const PREGUNTA = {
  ...{ id: 'Q9', tipo: 'si_no', estado: 'abierta', titulo: 'Confirmaciones' },
  pregunta: '¿Mando la confirmación a los diez clientes más grandes, como pide la NIA 505?',
  recomendacion: 'Sí: las confirmaciones se mandan desde el despacho.',
};

async function hoja(corrida: Corrida, sufijo: '' | '-chica') {
  const { js, clicEn } = corrida;
  const dicho = await js<LawsState>('varemo.leyes()');
  await js((estado: LawsState) => window.probarLeyes(estado), { ...dicho, ...BAJADAS });
  await pantalla(corrida, 'leyes', sufijo ? 'Sólo algunos' : 'Las de Jalisco van siempre', sufijo);
  await js(() => document.querySelector('#mias-bloque')!.scrollIntoView({ block: 'end' }));
  await pantalla(corrida, 'leyes-mias', 'NIF 2026.pdf', sufijo);
  await clicEn('#leyes-novedades');
  await pantalla(corrida, 'leyes-novedades', 'su última reforma salió en el DOF', sufijo);
  await clicEn('#nota-atras');
  await clicEn('#leyes-cerrar');
}

async function cita(corrida: Corrida, sufijo: '' | '-chica') {
  const { js, clicEn } = corrida;
  await js(() =>
    document
      .querySelector('[data-id="Q9"]')!
      .scrollIntoView({ block: 'start', behavior: 'instant' }),
  );
  await clicEn('[data-id="Q9"] .ver-norma');
  await pantalla(corrida, 'cita', 'NIA 505: Se abrió en tu navegador', sufijo);
}

export const leyes: Escena = {
  nombre: 'leyes',
  async tomar(corrida) {
    const { js } = corrida;
    const revisa = crearDice('leyes');
    await js(() => window.pintarOpcionesLeyes());
    await js(() => window.mostrar('leyes'));
    await enLasDos(corrida, sufijo =>
      pantalla(corrida, 'leyes-primera', 'También la jurisprudencia', sufijo),
    );
    await js(() => window.mostrar('asistente'));
    await enLasDos(corrida, sufijo => hoja(corrida, sufijo));

    await js('varemo.leyes().then(pintarLeyes)');
    delPanel.visor = { ...PANEL, preguntas: [tarjetaDe(PREGUNTA)] };
    await js('varemo.visor().then(pintarVisor)');
    revisa(
      await hasta(
        js,
        `document.querySelector('[data-id="Q9"]')?.textContent.includes('(por verificar)')`,
      ),
      'sin el libro de las NIA, su cita sale por verificar',
    );
    await enLasDos(corrida, sufijo => cita(corrida, sufijo));
    revisa(
      normasAbiertas.splice(0).every(url => url.endsWith('/isa-nz-505/')),
      'y «Ver la norma» lleva a esa norma',
    );
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
    await js('reiniciarChat()');
  },
};
