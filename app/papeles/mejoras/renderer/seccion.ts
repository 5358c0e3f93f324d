// «Lo que mejoró el equipo»: cada mejora con quién la pidió o la hizo, a dónde fue y cómo va.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { alDecirQueSi, enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, verYa, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { $, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { abrirPendiente } from '../../../dudas/pendientes/renderer/hoja.ts';
import { COMO_LLEGO, pastillasDe, tonoDeTodas } from '../comun/palabras.ts';
import type { Mejora } from '../comun/panel.ts';
import { type EnsenadoEnOtra, mensajeJuntar, type Tapado } from '../comun/tapados.ts';
import { pintarAvisoMejoras } from './aviso.ts';
import { botonDeshacerMejora, iniciarDeshacer, seDeshace } from './deshacer.ts';
import { iniciarMejora } from './hoja.ts';
import { iniciarReglas, reglaQueSale } from './regla.ts';

const SE_OFRECE = 'Se ofrece como plantilla del año que sigue.';

const sigueAbierto = (id: string | null) =>
  id !== null && (visor?.pendientes?.abiertas ?? []).some(uno => uno.id === id);

function fila(mejora: Mejora): HTMLElement {
  const { id, papel, quien, via, fecha, texto, nota, forma, deshacer, pendiente, donde } = mejora;
  const [suya, botones] = [nodo('div', 'fila-lista fila-papel'), nodo('div', 'bloque-botones')];
  if (deshacer) botones.append(botonDeshacerMejora(mejora, suya, botones));
  if (sigueAbierto(pendiente))
    botones.append(boton('boton-vidrio ver', 'Verlo', () => abrirPendiente(pendiente!)));
  const [regla, dejarla] =
    mejora.regla && !mejora.deOtra && !soloVer ? reglaQueSale(id, mejora.regla, suya, botones) : [];
  if (dejarla) botones.append(dejarla);
  const deOtroAno = mejora.ejercicio !== visor?.ejercicio && mejora.ejercicio;
  const dice = [nota, mejora.reglaEstado?.nota, forma && SE_OFRECE].filter(Boolean).join(' ');
  return con(
    suya,
    con(nodo('p', 'nombre-papel'), `${id} · `, talCual(papel)),
    con(
      nodo('p', 'rubro-papel'),
      talCual(quien),
      ` ${COMO_LLEGO[via]} · ${fechaCorta(fecha)}`,
      deOtroAno && ` · en la auditoría de ${deOtroAno}`,
      donde && talCual(` · en ${donde}`),
    ),
    nodo('p', 'tal-cual', texto),
    dice && nodo('p', 'nota-papel', dice),
    regla,
    pastillas(pastillasDe(mejora), 'larga'),
    botones.childElementCount > 0 && botones,
  );
}

const DONDE = 'Lo que mejoró el equipo';

function filaTapada(tapado: Tapado): HTMLElement {
  const { archivo, papel, segunElAsistente } = tapado;
  const { pedido, visible } = mensajeJuntar(tapado);
  const deQue = `Varemo corrigió su instructivo de “${papel}” después de que el despacho guardó el suyo, que lo tapa.`;
  if (segunElAsistente)
    return con(
      nodo('div', 'fila-lista fila-papel'),
      nodo('p', 'nombre-papel', `Varemo corrigió “${papel}”`),
      nodo('p', 'rubro-papel', 'Ya no hace falta juntarlo, lo dice el asistente'),
      nodo('p', 'nota-papel tal-cual', segunElAsistente),
      con(
        nodo('div', 'bloque-botones'),
        botonPlaticar(DONDE, `El instructivo de “${papel}”`, deQue),
      ),
    );
  return con(
    nodo('div', 'fila-lista fila-papel'),
    nodo('p', 'nombre-papel', `Varemo corrigió “${papel}”`),
    nodo('p', 'rubro-papel', 'El instructivo de tu despacho lo tapa'),
    nodo(
      'p',
      'nota-papel',
      'Tu despacho tiene su propio instructivo de este papel y es el que se usa: la corrección de Varemo no llega a tus papeles hasta juntarlos.',
    ),
    pastillas([{ texto: 'Por juntar', tono: 'warn' }]),
    con(
      nodo('div', 'bloque-botones'),
      botonPlaticar(DONDE, `El instructivo de “${papel}”`, deQue),
      botonPedir('Juntarlos', `juntar-${archivo}`, {
        pedido,
        visible,
        clase: 'boton-acento',
        deTodos: true,
        pregunta: 'juntarInstructivo',
        datos: { papel },
      }),
    ),
  );
}

/** Lo que enseñó en otra auditoría del despacho, y aquí se usa: se quita aquí. */
function filaEnsenada({ papel, renglones }: EnsenadoEnOtra): HTMLElement {
  const suya = nodo('div', 'fila-lista fila-papel');
  const botones = nodo('div', 'bloque-botones');
  const quitar = conPregunta(boton('boton-vidrio peligro', 'Quitar'), `ensenado:${papel}`, () => ({
    cont: suya,
    reemplaza: botones,
    q: {
      pregunta: `¿Quitar lo que se enseñó de “${papel}”?`,
      texto:
        'Aquí ya no se hace así, y no se te vuelve a preguntar. En la otra auditoría se queda.',
      boton: 'Quitarlo',
    },
    alSi: async () => {
      const suyo = enEsta();
      await alDecirQueSi(varemo.quitarLoDeOtra({ ...suyo, papel }), 'quitar');
      verYa(suyo.trabajo, 'ensenado', todos => (todos ?? []).filter(uno => uno.papel !== papel));
    },
  }));
  return con(
    suya,
    con(nodo('p', 'nombre-papel'), 'Cómo se hace ', talCual(`“${papel}”`)),
    nodo('p', 'rubro-papel', 'Se enseñó en otra auditoría del despacho, y aquí se usa'),
    ...renglones.map(uno => nodo('p', 'nota-papel tal-cual', uno)),
    con(botones, quitar),
  );
}

export const pintores: readonly Pintor[] = [
  { de: ['mejoras', 'empresa', 'ejercicio'], pintar: pintarAvisoMejoras },
  {
    de: ['mejoras', 'pendientes', 'tapados', 'ensenado', 'ejercicio'],
    pintar({ mejoras, tapados, ensenado, ejercicio }) {
      const [deVaremo, suyas] = [tapados ?? [], mejoras ?? []];
      const todas = [...deVaremo, ...suyas, ...(ensenado ?? [])];
      ponerCuenta(
        $('#cuenta-mejoras'),
        todas.length,
        tonoDeTodas(suyas, deVaremo.filter(uno => !uno.segunElAsistente).length),
      );
      pintarSeccion('#lista-mejoras', todas.length > 0, () =>
        ponerLista(
          $('#mejoras-filas')!,
          todas,
          {
            clave: una =>
              'id' in una
                ? `${una.deOtra?.compu ?? ''}${una.id}`
                : 'archivo' in una
                  ? una.archivo
                  : `de otra ${una.papel}`,
            fila: una =>
              'id' in una ? fila(una) : 'archivo' in una ? filaTapada(una) : filaEnsenada(una),
            con: [
              ejercicio,
              ...suyas.map(({ id, pendiente }) => [seDeshace(id), sigueAbierto(pendiente)]),
            ],
          },
          'mejoras',
        ),
      );
    },
  },
];

export function iniciarMejoras(): void {
  iniciarMejora();
  iniciarDeshacer();
  iniciarReglas();
}
