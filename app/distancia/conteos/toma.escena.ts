// «La toma física y el arqueo»: su sección, y su hoja con lo que se cuenta, las diferencias y las formas.

import { COPIA } from '../../../photo/ejemplo_copia.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import {
  type Corrida,
  crearDice,
  type Escena,
  enHoja,
  enLasDos,
  hasta,
  lee,
  pantalla,
  revisada,
} from '../../../photo/escena.ts';
import { foto as delPanel } from '../../cimientos/panel/principal/ejemplo.ts';
import type { TomaDeCopia } from '../mirar/comun/registros.ts';
import { comoSiempre, foto } from './principal/ejemplo.ts';

const SECCION = '#lista-toma .plegable-boton';
const EN_LA_HOJA = '#toma-cuerpo';
const abrirLa = (fila: number) => `#toma-filas > :nth-child(${fila}) .boton-vidrio:last-child`;

const llevar = ({ js }: Corrida, donde: string, block: ScrollLogicalPosition = 'start') =>
  js(
    (selector, lugar) => document.querySelector(selector)!.scrollIntoView({ block: lugar }),
    donde,
    block,
  );

/** El socio que la mira desde otra compu lee cómo va; se cuenta allá. */
async function enLaCopia(corrida: Corrida): Promise<void> {
  const { js, clicEn } = corrida;
  const fecha = '2026-12-31';
  const tomas: TomaDeCopia[] = [
    {
      id: 't'.repeat(16),
      tipo: 'inventario',
      titulo: 'Toma física del almacén',
      fecha,
      total: 21,
      contados: 7,
    },
    {
      id: 'a'.repeat(16),
      tipo: 'arqueo',
      titulo: 'Arqueo de la caja chica',
      fecha,
      contado: true,
    },
  ];
  await js('verDespacho()');
  await js(registro => window.pintarVisor(registro), { ...COPIA, toma: tomas });
  await clicEn(SECCION);
  await llevar(corrida, '#lista-toma');
  const filas = await js(() =>
    [...document.querySelectorAll('#toma-filas .fila-lista')].map(una => una.textContent!),
  );
  const visto = await lee(js, '#lista-toma');
  const ofrece = visto?.botones.slice(1).map(([texto]) => texto) ?? [];
  crearDice('arreglos4d')(
    visto?.seVe &&
      /para leer.*la compu de/.test(visto.texto) &&
      filas.length === 2 &&
      ['7 de 21 contados', '14 por contar'].every(uno => filas[0]!.includes(uno)) &&
      filas[1]!.includes('Contado') &&
      !/Armar|arqueo|Abrir|Contar/.test(ofrece.join()),
    `en la copia, la toma física y el arqueo que hizo el equipo, para leer, con cuántos van y sin armar ni contar (${JSON.stringify([filas, ofrece])})`,
  );
  await revisada(
    corrida,
    'arreglos4d-copia-toma',
    'la copia del socio, la toma física y el arqueo',
  );
  await clicEn(SECCION);
  await js('dejarDespacho()');
}

export const toma: Escena = {
  nombre: 'toma',
  abierta: true,
  async tomar(corrida) {
    const { app, js, clicEn } = corrida;
    const revisa = crearDice('toma');
    delPanel.visor = PANEL;
    foto.contexto.celularMio = false;
    foto.llegada = { n: 3, no: [], t: new Date().toISOString(), quien: 'Laura Medina' };
    foto.delEquipo = [
      {
        id: 't-00c0ffee',
        tipo: 'inventario',
        titulo: 'Bodega de Querétaro',
        fecha: '2026-12-31',
        total: 21,
        contados: 7,
        persona: 'Jorge Peña Villaseñor',
      },
    ];
    await js('varemo.visor().then(pintarVisor)');
    await clicEn(SECCION);
    await enLasDos(
      corrida,
      async sufijo => {
        await llevar(corrida, '#lista-toma');
        await pantalla(corrida, 'toma-seccion', 'Llegó del celular', sufijo);
        await llevar(corrida, '.toma-botones', 'end');
        await pantalla(corrida, 'toma-listas', 'Bodega de Querétaro', sufijo);
        await enHoja(corrida, abrirLa(2), 'toma-hoja', async () => {
          await pantalla(corrida, 'toma-arqueo', 'Saldo en libros', sufijo);
          await clicEn('[data-abre="caja"]');
          await app.ventana.escribir('12');
          await pantalla(corrida, 'toma-caja', '$12,000.00', sufijo);
          await clicEn(`${EN_LA_HOJA} [type="reset"]`);
        });
        await enHoja(corrida, '#toma-lista', 'toma-hoja', () =>
          pantalla(corrida, 'toma-nueva', 'Armar una lista para contar', sufijo),
        );
        await enHoja(corrida, '#toma-arqueo', 'toma-hoja', () =>
          pantalla(corrida, 'toma-nuevo-arqueo', 'Su saldo en libros', sufijo),
        );
      },
      async sufijo => {
        await llevar(corrida, abrirLa(1), 'center');
        await enHoja(corrida, abrirLa(1), 'toma-hoja', async () => {
          await pantalla(corrida, 'toma-lista', 'Qué contar', sufijo);
          await clicEn('[data-abre="r4"]');
          await app.ventana.escribir('118');
          await app.ventana.tecla('Enter');
          await pantalla(corrida, 'toma-contar', '¿Guardar lo contado?', sufijo);
          await app.ventana.tecla('Enter');
          // Al guardarse, la hoja regresa a donde se estaba contando.
          await hasta(js, `!document.querySelector('${EN_LA_HOJA} .pregunta-quita')`);
          await llevar(corrida, `${EN_LA_HOJA} .parte-hoja:nth-of-type(3)`);
          await pantalla(corrida, 'toma-diferencias', 'En libros', sufijo);
          await llevar(corrida, '.toma-pie', 'end');
          await pantalla(corrida, 'toma-pie', 'Armar el memorándum', sufijo);
        });
      },
    );
    revisa(
      (await js(`document.querySelectorAll('.toma-forma').length`)) === 0,
      'lo que se guardó o se canceló no queda a medias',
    );
    await clicEn(SECCION);
    await enLaCopia(corrida);
    comoSiempre();
    delPanel.visor = null;
  },
};
