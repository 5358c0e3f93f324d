// Las pláticas aparte del chat: la de un pendiente que se retoma, lo que se confirma de una corrección y lo
// que ya quedó anotado de un papel.

import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import type { CorreccionParaPlaticar } from '../../app/dudas/platicas/comun/asunto.ts';
import { foto as dePlaticas } from '../../app/dudas/platicas/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Corrida, type Escena, enLasDos, pantalla } from '../escena.ts';

const ID = '00000000-0000-4000-8000-000000000000';
const EXPLICA = [
  'Debe $4,250,000 desde abril y ya lo lleva el abogado.',
  '**Carta del abogado.pdf:** “No hay convenio ni garantía”.',
  '**Recomiendo:** estimar la pérdida completa.',
].join('\n\n');
const AVISO = {
  tipo: 'documento',
  por_que: 'El contrato sigue vigente',
  fuente: 'Contrato de crédito.pdf',
};
const PAPEL = { nombre: 'Confirmaciones de bancos', rubro: '500', nota: 'Falta la del Banco Dos.' };
const PENDIENTE = PANEL.pendientes!.abiertas[0]!;
const CORRECCION: CorreccionParaPlaticar = {
  ...{ id: 'C4', para: 'socio', que: 'Quitar a un cliente de la estimación', deHechos: true },
  cabeza: 'Corrección a un papel · Estimación para cuentas de cobro dudoso',
};

/** El asistente usa una herramienta y acaba su turno: la hoja pregunta. Antes, la plática tiene que abrir. */
async function concluye({ js, espera }: Corrida, nombre: string, input: object): Promise<void> {
  for (let vez = 0; vez < 100; vez++) {
    const pregunta = await js(
      (id: string, name: string, dado: Record<string, unknown>) => {
        const content = [{ type: 'tool_use', id: 'u1', name, input: dado }];
        window.escucharPlatica({ id, ev: { type: 'assistant', message: { content } } });
        window.escucharPlatica({ id, ev: { type: 'result' } });
        return document.querySelector('#platica-confirmar')!.checkVisibility();
      },
      ID,
      nombre,
      input as Record<string, unknown>,
    );
    if (pregunta) return;
    await espera(100);
  }
}

async function cerrar({ js, clicEn }: Corrida): Promise<void> {
  await clicEn('#aclaracion-cerrar');
  await js('fotografo.esperarPintado()');
}

export const platicas: Escena = {
  nombre: 'platicas',
  async tomar(corrida) {
    const { js } = corrida;
    delPanel.visor = PANEL;
    const hace = new Date(Date.now() - 3_600_000).toISOString();
    dePlaticas.platica = {
      entrada: {
        ...{ id: ID, rubro: null, papel: null, nota: null },
        ...{ creada: hace, usada: hace, estado: 'abierta' },
      },
      dichos: [
        { quien: 'tuya', texto: '¿Por qué toda?' },
        { quien: 'suya', texto: EXPLICA },
      ],
    };
    await js('varemo.visor().then(pintarVisor)');
    await enLasDos(corrida, async sufijo => {
      await js((pendiente: typeof PENDIENTE) => window.platicar({ pendiente }), PENDIENTE);
      await pantalla(corrida, 'platica-pendiente', 'ya lo lleva el abogado', sufijo);
      await concluye(corrida, 'concluir_pendiente', {
        texto: 'Que se estime la mitad',
        ...{ aviso: 'No hay convenio ni garantía', fuente: 'Carta del abogado.pdf' },
      });
      await pantalla(corrida, 'platica-insiste', 'Que se estime la mitad', sufijo);
      await cerrar(corrida);

      await js((correccion: CorreccionParaPlaticar) => window.platicar({ correccion }), CORRECCION);
      await concluye(corrida, 'concluir_correccion', {
        resultado: 'pedir_al_cliente',
        ...{ pide: 'El convenio firmado', area: 'Crédito', para: '2026-10-30' },
      });
      await pantalla(corrida, 'platica-decide', 'para el 30 de octubre de 2026', sufijo);
      await cerrar(corrida);

      await js((papel: typeof PAPEL) => window.platicar({ papel }), PAPEL);
      await concluye(corrida, 'anotar_aclaracion', {
        ...{ texto: 'Ese banco ya no se usa', aviso: AVISO },
        fundamento: { fuente: 'Acta.pdf', dice: 'La cuenta se cerró en enero.' },
      });
      await pantalla(corrida, 'platica-papel', 'La cuenta se cerró en enero', sufijo);
      await cerrar(corrida);
    });
    dePlaticas.platica = null;
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
  },
};
