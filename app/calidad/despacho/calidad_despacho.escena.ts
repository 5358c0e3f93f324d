// «La calidad del despacho»: sus ocho bloques, con lo que un despacho grande escribe en ellos.

import {
  type Corrida,
  crearDice,
  type Escena,
  enLasDos,
  forma,
  pantalla,
} from '../../../photo/escena.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as delTutor } from '../../papeles/tutor/principal/ejemplo.ts';
import { BASE } from './comun/base.ts';
import { contarMatriz } from './comun/matriz.ts';
import type { FirmQuality } from './comun/puente.ts';
import { foto as laCalidad } from './principal/ejemplo/contestar.ts';
import { ejemplo } from './principal/ejemplo/registro.ts';

const TITULO = 'La calidad del despacho';
const LARGO = 'María del Carmen Villaseñor Etcheverry de la Garza';

/** Con nombres largos, una de cada cosa y todo lo que puede pasar. */
function deTodo(): FirmQuality {
  const datos = ejemplo(BASE, new Date(), 'titular', true);
  return {
    ...datos,
    gente: [...datos.gente, { id: 'p9', nombre: LARGO }],
    por_sortear: [{ socio: LARGO, terminadas: 3 }],
    inspecciones: datos.inspecciones.map(una => ({
      ...una,
      ...(una.elegibles
        ? { elegibles: [...una.elegibles, { id: 'p9', nombre: LARGO, por_que: [] }] }
        : { inspector: 'Laura Medina', mia: true }),
    })),
    amenazas_de_otros: 2,
  };
}

/** Con cada riesgo valorado, la matriz ya se puede aprobar. */
function porAprobar(): FirmQuality {
  const { matriz, ...datos } = deTodo();
  const componentes = matriz.componentes.map(uno => ({
    ...uno,
    riesgos: uno.riesgos.map(riesgo => ({ ...riesgo, valor: riesgo.valor ?? 'bajo' })),
  }));
  return { ...datos, matriz: { ...matriz, componentes, ...contarMatriz(componentes) } };
}

/** Al cierre del año: todo tiene cómo acabó, y la matriz pide revisarse. */
function alCierre(): FirmQuality {
  const datos = deTodo();
  const { matriz, anio } = datos;
  const cuando = { fecha: `${anio}-03-02T01:30:00Z`, quien: LARGO };
  const conclusion = 'Revisé cada riesgo con los socios: lo que se hace alcanza para lo que viene.';
  const fundamento = datos.borrador.parrafos.join(' ');
  return {
    ...datos,
    matriz: {
      ...matriz,
      estado: 'por_revisar',
      porque: ['cambio', 'anio'],
      sin_valorar: [],
      aprobaciones: [{ ...cuando, version: '0.1.0', conclusion }],
    },
    inspecciones: datos.inspecciones.map(({ elegibles: _, ...una }, n) => ({
      ...una,
      inspector: LARGO,
      mia: false,
      concluida: cuando.fecha,
      conclusion,
      hallazgos: [
        { texto: 'La revisión de calidad acabó después de la fecha.', deficiencia: n === 0 },
        { texto: 'Una consulta quedó sin su conclusión.', deficiencia: false },
      ],
    })),
    consultas: Array.from({ length: 6 }, (_, n) => ({ ...datos.consultas[0]!, id: `c${n}` })),
    amenazas: datos.amenazas.map(una => ({
      ...una,
      decidio: LARGO,
      decision: { decision: 'salvaguarda', texto: 'Otra persona revisa lo suyo.', ...cuando },
    })),
    evaluaciones: [
      {
        ...cuando,
        anio,
        conclusion: 'c',
        fundamento,
        propuesta: 'b',
        acciones: 'Cada socio revisa sus fechas con el responsable del seguimiento, cada mes.',
      },
    ],
  };
}

const AL_CIERRE = [
  ['matriz', 'algo de la matriz cambió y pasó más de un año'],
  ['inspecciones', '2 hallazgos'],
  ['consultas', 'Las consultas · 6'],
  ['amenazas', 'Lo decidió'],
  ['evaluacion', 'no salió limpia'],
] as const;

const bloque = (cual: string) => `.calidad-bloque[data-bloque="${cual}"]`;

const BLOQUES = [
  ['matriz', 'Todavía sin aprobar'],
  ['inspecciones', 'La inspeccionas tú.'],
  ['deficiencias', 'Su causa de origen'],
  ['consultas', 'Se concluyó'],
  ['independencia', '2 de 4 confirmaron'],
  ['amenazas', 'mientras no se decida, su informe no se fecha'],
  ['evaluacion', 'todavía no se concluye'],
] as const;

/** Cada caja: su botón, lo que dice y lo que le reclama a quien la manda como está. */
const CAJAS = [
  ['valorar', 'details[open] .calidad-fila button', '¿Qué tan probable y qué tan grave', null],
  [
    ...(['riesgo', `${bloque('matriz')} > .botones-tarjeta > :first-child`] as const),
    ...(['Un riesgo propio', 'Escribe el riesgo, en una frase.'] as const),
  ],
  [
    ...(['lista', `${bloque('inspecciones')} [data-prioridad="2"]`] as const),
    ...(['La lista de la inspección', 'por contestar.'] as const),
  ],
  ['sorteo', `${bloque('inspecciones')} [data-prioridad="5"]`, '¿Sorteas las inspecciones', null],
  [
    ...(['prueba', `${bloque('deficiencias')} .calidad-fila button`] as const),
    ...(['¿Funcionó?', 'Escribe qué se revisó y qué se vio.'] as const),
  ],
  [
    ...(['amenaza', `${bloque('amenazas')} > .botones-tarjeta > button`] as const),
    ...(['De qué tipo', 'Escribe qué pasa.'] as const),
  ],
  [
    ...(['evaluar', `${bloque('evaluacion')} > .botones-tarjeta > button`] as const),
    ...(['Varemo propone', 'Si no sale limpia'] as const),
  ],
] as const;

const PREGUNTA = '#cuenta-cuerpo .pregunta-quita';

/** Desde su título, y hasta lo que dice si no cabe. */
const acercar = ({ js }: Corrida, cual: string, dice: string) =>
  js(
    (lugar, texto) => {
      const suyo = document.querySelector(lugar)!;
      suyo.scrollIntoView({ block: 'start' });
      const conEso = [...suyo.querySelectorAll('*')].findLast(uno =>
        uno.textContent!.includes(texto),
      );
      conEso?.scrollIntoView({ block: 'nearest' });
    },
    cual,
    dice,
  );

/** Lo que falta para aprobarla se lee antes de los botones, en su caja roja con su símbolo. */
async function sinConclusion(corrida: Corrida): Promise<void> {
  const { js, clicEn } = corrida;
  const dice = crearDice('forma2');
  await clicEn(`${bloque('matriz')} > .botones-tarjeta > :last-child`);
  await clicEn(`${PREGUNTA} .boton-acento`);
  const aviso = await js(
    caja => {
      const falta = document.querySelector(`${caja} .mensaje-campo.es-error`);
      if (!falta) return null;
      const { backgroundColor, borderTopWidth, borderTopLeftRadius } = getComputedStyle(falta);
      const simbolo = getComputedStyle(falta, '::before');
      const actuar = document.querySelector(`${caja} .pregunta-pie > .boton-acento`)!;
      falta.scrollIntoView({ block: 'center' });
      return {
        texto: falta.textContent!,
        arriba: falta.getBoundingClientRect().bottom <= actuar.getBoundingClientRect().top + 1,
        enCaja:
          backgroundColor !== 'rgba(0, 0, 0, 0)' &&
          Number.parseFloat(borderTopWidth) > 0 &&
          Number.parseFloat(borderTopLeftRadius) >= 8,
        simbolo: simbolo.content !== 'none' && Number.parseFloat(simbolo.width) > 0,
      };
    },
    `${bloque('matriz')} .calidad-caja`,
  );
  dice(
    aviso?.texto.includes('Escribe tu conclusión') && aviso.arriba && aviso.enCaja && aviso.simbolo,
    `aprobar la matriz sin conclusión: lo que falta, arriba de “Cancelar” y “Aprobarla”, en su caja roja con su símbolo (${JSON.stringify(aviso)})`,
  );
  const sueltos = await forma(js, /aviso de por qué no se puede/);
  dice(
    sueltos.length === 0,
    `ningún aviso de por qué no se puede, suelto o debajo de sus botones, en Tu cuenta (${sueltos.join('; ')})`,
  );
  await pantalla(corrida, 'forma2-aviso-en-su-caja', 'Escribe tu conclusión');
}

export const calidadDespacho: Escena = {
  nombre: 'calidad-despacho',
  abierta: true,
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    delTutor.activo = true;
    await js('pintarAjusteTutor()');
    await enLasDos(corrida, async sufijo => {
      laCalidad.calidad = deTodo();
      await js('calidadAbiertos.clear()');
      await enSuParte(corrida, TITULO, 'Lo que la norma de gestión', async () => {
        for (const [cual, dice] of BLOQUES) {
          await acercar(corrida, bloque(cual), dice);
          await pantalla(corrida, `calidad-despacho-${cual}`, dice, sufijo);
        }
        // Lo que falta abre su objetivo.
        await clicEn(`${bloque('matriz')} [data-prioridad="3"]`);
        await clicEn(`${bloque('inspecciones')} [data-id="i2"] button`);
        await pantalla(corrida, 'calidad-despacho-asignar', 'No pueden:', sufijo);
        await clicEn('.calidad-elegir [data-valor="p9"]');
        await pantalla(corrida, 'calidad-despacho-asignar-si', '¿Le asignas', sufijo);
        await clicEn(`${PREGUNTA} .boton-texto`);
        for (const [cual, boton, dice, falta] of CAJAS) {
          await clicEn(boton);
          await pantalla(corrida, `calidad-despacho-${cual}`, dice, sufijo);
          if (falta) {
            await clicEn(`${PREGUNTA} .boton-acento`);
            await pantalla(corrida, `calidad-despacho-${cual}-falta`, falta, sufijo);
          }
          await clicEn(`${PREGUNTA} .hoja-acciones > .boton-texto:nth-last-child(2)`);
        }
      });
      laCalidad.calidad = alCierre();
      await enSuParte(corrida, TITULO, 'Por revisar', async () => {
        for (const [cual, dice] of AL_CIERRE) {
          await acercar(corrida, bloque(cual), dice);
          await pantalla(corrida, `calidad-despacho-${cual}-cierre`, dice, sufijo);
        }
      });
      laCalidad.calidad = null;
    });
    laCalidad.calidad = porAprobar();
    await enSuParte(corrida, TITULO, 'Aprobar la matriz', () => sinConclusion(corrida));
    laCalidad.calidad = null;
    delTutor.activo = false;
    await js('pintarAjusteTutor()');
  },
};
