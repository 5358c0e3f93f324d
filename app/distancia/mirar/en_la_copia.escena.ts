// Mirar una auditoría que lleva otra compu: la lista donde se escoge, quieta; lo que cambió desde la última visita, lo
// que espera a quien decide, lo que mejoró solo y lo que el socio se lleva antes de firmar.

import { COPIA } from '../../../photo/ejemplo_copia.ts';
import { MEJORAS } from '../../../photo/ejemplo_mejoras.ts';
import { PENDIENTES } from '../../../photo/ejemplo_pendientes.ts';
import { recorrido } from '../../../photo/marco.ts';
import { puedeDecidir } from '../../cimientos/nube/comun/decide.ts';
import type { CopiesTable } from '../copias/comun/registros.ts';
import { mientrasDelSocio } from './comun/mientras.ts';
import type { PapelDeCopia, RegistroDeCopia } from './comun/registros.ts';

const HACE_TRES_DIAS = Date.now() - 3 * 86_400_000;
const EL_SOCIO = { persona_id: 'p-luis', nombre: 'Luis Ortega' };
const { yo } = COPIA.correcciones!;

/** La misma copia, vista por el socio que la firma o por otro. */
const comoLaVe = (firma: typeof EL_SOCIO): RegistroDeCopia => ({
  ...COPIA,
  correcciones: { ...COPIA.correcciones!, firma, decide: puedeDecidir(yo, firma) },
});
const DEL_SOCIO = comoLaVe(EL_SOCIO);
const DE_OTRO = comoLaVe({ persona_id: 'p1', nombre: 'Jorge Medina' });

/** El primero se aprobó en estos días; los otros ya lo estaban, y a uno le llegó la forma nueva. */
const [RECIEN, CON_FORMA] = DEL_SOCIO.avance!.papeles.filter(({ estado }) => estado === 'revisado');
const forma = (cual: string, papel = CON_FORMA!) => ({ [`${papel.rubro}|${papel.nombre}`]: cual });

/** Lo terminado se terminó en estos días; los pendientes y lo que espera al socio también son nuevos. */
const DESDE_ENTONCES = mientrasDelSocio(
  {
    t: new Date(HACE_TRES_DIAS).toISOString(),
    pendientes: [],
    esperaSocio: [],
    papeles: {
      ...Object.fromEntries(
        DEL_SOCIO.avance!.papeles.map(({ rubro, nombre, estado }) => [
          `${rubro}|${nombre}`,
          estado === 'listo' ? 'elaborando' : estado,
        ]),
      ),
      ...forma('listo', RECIEN),
    },
    formas: forma('0.0.12'),
  },
  {
    ...DEL_SOCIO,
    pendientes: PENDIENTES,
    formas: { ...forma('0.0.13'), ...forma('0.0.13', RECIEN) },
  },
  { decide: true, autoriza: true, yo: yo!.nombre },
  Date.now(),
);

const LISTOS = [
  'Arqueo de caja',
  'Conciliación bancaria',
  'Confirmaciones de bancos',
  'Inversiones temporales',
  'Fondo fijo de caja',
  'Cortes de caja',
  'Bancos en moneda extranjera',
];
const A_CORREGIR = ['Cheques en tránsito', 'Traspasos entre cuentas'];

export const enLaCopia = recorrido({ nombre: 'en-la-copia', etiqueta: 'ah' }, async marco => {
  const { js, clicEn, crearDice, dice, foto, hasta, lee, parte, revisa } = marco;
  const traer = (cual: string, block: ScrollLogicalPosition = 'start') =>
    js((suyo, a) => document.querySelector(suyo)!.scrollIntoView({ block: a }), cual, block);
  const pinta = (copia: RegistroDeCopia) => js(suya => window.pintarVisor(suya), copia);

  await parte('la lista, quieta', async () => {
    const quieta = crearDice('ak');
    await js('abrirDespacho().then(() => null)');
    await hasta(
      `document.querySelector('#despacho-filas .fila-despacho') && !document.querySelector('#despacho-tabla').ariaBusy`,
    );
    const { filas } = await js<CopiesTable>('varemo.vistas({})');
    const visto = await js(todas => {
      const fila = () => document.querySelector<HTMLElement>('#despacho-filas .fila-despacho')!;
      const [primera, antes] = [fila(), fila().textContent];
      window.pintarTiempoDespacho({
        filas: todas.map(una =>
          una.clave === primera.dataset.clave
            ? { ...una, alDia: 'Al día hace 23 h', enLinea: false, trabajo: null }
            : una,
        ),
      });
      return { misma: fila() === primera, cambio: fila().textContent !== antes };
    }, filas);
    const FILA = '#despacho-filas .fila-despacho';
    const despues = await lee(FILA);
    quieta(
      visto.misma &&
        visto.cambio &&
        despues?.texto.includes('Al día hace 23 h') &&
        despues.texto.includes('Su compu, apagada'),
      `sin rehacer su fila: “Al día hace 23 h” y “Su compu, apagada” (${despues?.texto.slice(0, 120)})`,
    );
    await revisa('“Todas las auditorías”, quieta');
    await foto('ak-despacho-quieta');
    await js('vueltaDelDespachoQuieto()');
    const cierto = await lee(FILA);
    quieta(
      !cierto?.texto.includes('Al día hace 23 h'),
      `su vuelta de cada minuto regresa lo que de verdad dice (${cierto?.texto.slice(0, 100)})`,
    );
  });

  await js('salirDelDespacho()');
  await js('verDespacho()');
  await parte('mientras no estabas', async () => {
    await pinta({ ...DEL_SOCIO, mientras: DESDE_ENTONCES });
    await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
    const visto = await lee('#mientras');
    dice(
      visto?.seVe &&
        visto.texto.includes('Desde hace 3 días') &&
        /para que l[oa]s? revises/.test(visto.texto) &&
        /esperan? que las? autorices/.test(visto.texto) &&
        /pendientes? nuevos?: \d+ pasan? la materialidad/.test(visto.texto) &&
        visto.botones.some(([texto]) => texto === 'Entendido'),
      `en la copia, a quien decide: lo que le toca, con su “Entendido” (${visto?.texto})`,
    );
    dice(
      !/fila|límite|semana de Claude|no termin/i.test(visto?.texto ?? ''),
      'en sus palabras: nada de la compu que la lleva',
    );
    const filas = await js(() =>
      [...document.querySelectorAll('#mientras .mientras-fila')].map(fila => ({
        texto: fila.querySelector('.mientras-que')!.textContent,
        papeles: [...fila.querySelectorAll('li')].map(uno => uno.textContent).join(),
        cabe: [...fila.querySelectorAll('p, li')].every(
          uno =>
            uno.scrollWidth <= uno.clientWidth + 1 &&
            uno.getBoundingClientRect().right <= fila.getBoundingClientRect().right + 1,
        ),
      })),
    );
    crearDice('detalles')(
      filas.every(({ cabe }) => cabe) &&
        filas.some(
          ({ texto, papeles }) =>
            texto ===
              'La copia en el legajo de un papel aprobado recibió lo nuevo de la forma (su pie, el nombre de su hoja y la letra pareja): lo que se aprobó no cambió' &&
            papeles === CON_FORMA!.nombre,
        ),
      `a cuál papel ya aprobado le llegó la forma nueva, no al que se aprobó en estos días, y cada renglón cabe (${JSON.stringify(filas)})`,
    );
    await revisa('“Mientras no estabas”, en la copia');
    await foto('ah-mientras-socio');
    await clicEn('#mientras-entendido');
    dice(!(await lee('#mientras'))?.seVe, 'su “Entendido” lo quita');
  });

  await parte('lo que más destraba', async () =>
    dice(
      !(await lee('#lista-destraba'))?.seVe,
      'en la copia no sale «Lo que más destraba»: se atiende en la compu que la lleva',
    ),
  );

  await parte('por autorizar', async () => {
    await pinta(DEL_SOCIO);
    await traer('#te-espera');
    const fila = await lee('#te-espera-filas [data-clave="decidir"]');
    const suAviso = await lee('#aviso-socio');
    dice(
      fila?.seVe &&
        fila.texto.includes('Por autorizar') &&
        fila.botones[0]?.[0] === 'Decidir' &&
        !suAviso?.seVe,
      `en la copia, a quien decide, “Por autorizar”, con “Decidir”, en “Lo que espera de ti”, sin repetirlo en su aviso (${JSON.stringify([fila?.texto, suAviso?.seVe])})`,
    );
    await revisa('“Por autorizar”, en la copia');
    await foto('ah-por-autorizar-copia');
    await pinta(DE_OTRO);
    await clicEn('#aviso-socio .aviso-cabeza');
    const aviso = await lee('#aviso-socio');
    const otra = await lee('#te-espera-filas [data-clave="decidir"]');
    dice(
      aviso?.seVe && aviso.botones.at(-1)?.[0] === 'Verlo' && !otra,
      `a otro socio, su aviso con “Verlo” (sólo lleva a su sección), y no le dice que lo espera a él (${JSON.stringify([aviso?.texto, otra])})`,
    );
    await revisa('“Una corrección espera al socio”, en la copia');
  });

  await parte('«Para revisar»', async () => {
    const forma3 = crearDice('forma3');
    const papel = (nombre: string, i: number): PapelDeCopia => ({
      rubro: '500',
      nombre,
      estado: 'listo',
      corrida: `ejemplo-${i + 1}`,
    });
    const porCorregir = (nombre: string): PapelDeCopia => ({
      rubro: '500',
      nombre,
      estado: 'por_corregir',
      nota: 'Su revisión encontró algo que se corrige en el papel.',
      corregir: [{ n: 1, que: 'Falta la conciliación de un mes.', pendientes: [] }],
    });
    const listos = LISTOS.map(papel);
    const [uno, otro] = A_CORREGIR.map(porCorregir);
    const papeles = [uno!, ...listos.slice(0, 3), otro!, ...listos.slice(3)];
    const avance = {
      ...DEL_SOCIO.avance!,
      rubros: [{ clave: '500', nombre: 'Efectivo en caja y bancos' }],
      papeles,
    };
    await pinta({ ...DEL_SOCIO, avance });
    await clicEn('#lista-revisar .plegable-boton');
    const leer = () =>
      js(() =>
        [...document.querySelectorAll('#revisar-filas > *')].map(
          una => una.querySelector('.nombre-papel')?.textContent,
        ),
      );
    const primeros = await leer();
    await traer('#lista-revisar');
    await revisa('la copia del socio, Para revisar');
    await foto('forma3-copia-para-revisar');
    await clicEn('#lista-revisar .ver-mas');
    const nombres = await leer();
    const esperan = await lee('#te-espera-filas');
    forma3(
      nombres.join() === [...LISTOS, ...A_CORREGIR].join() &&
        primeros.join() === LISTOS.slice(0, 5).join() &&
        !esperan?.texto.includes('Por corregir'),
      `empieza por lo que el socio aprueba y deja al final lo que corrige la compu que la lleva (${nombres.join(' | ')})`,
    );
    await clicEn('#lista-revisar .plegable-boton');
  });

  await parte('lo que entró solo', async () => {
    await pinta({ ...DEL_SOCIO, mejoras: MEJORAS });
    await clicEn('#aviso-mejoras .aviso-cabeza');
    await traer('#aviso-mejoras');
    const visto = await lee('#aviso-mejoras');
    const botones = visto?.botones.slice(1).map(([texto]) => texto) ?? [];
    dice(
      visto?.seVe &&
        `${botones}` === 'Entendido' &&
        visto.texto.includes('Por qué:') &&
        visto.texto.includes('Su foto de antes y después, en la compu que la lleva.'),
      `quien sólo revisa, sólo lo ve: sin “Deshacer” (${botones.join(', ')})`,
    );
    await revisa('“Entró una mejora”, en la copia');
    await foto('ah-entro-copia');
  });

  await parte('para el socio, antes de firmar', async () => {
    await clicEn('#lista-sostenido .plegable-boton');
    await clicEn('#sostenido-socio .sub-boton');
    await traer('#sostenido-socio', 'start');
    const visto = await lee('#sostenido-socio');
    const botones = visto?.botones.slice(1).map(([texto]) => texto) ?? [];
    dice(
      visto?.seVe && `${botones}` === 'Copiar,En Word',
      `en la copia, “Para el socio, antes de firmar” trae “Copiar” y “En Word” (${botones})`,
    );
    await foto('ah-para-el-socio-copia');
  });

  await parte('cada pregunta se contesta', async () => {
    const recomendada = { texto: '$1,850,000', base: null, cuando: null };
    await pinta({ ...DEL_SOCIO, pendientes: { ...PENDIENTES!, recomendada } });
    await js(() => {
      const cerrados =
        '#visor :is(.plegable-boton, .sub-boton, .aviso-cabeza)[aria-expanded="false"]';
      for (const uno of document.querySelectorAll<HTMLElement>(cerrados))
        if (uno.checkVisibility()) uno.click();
    });
    // Una de cada clase en cada lista: las demás se pintan igual.
    const claves = await js(() => {
      const una = new Map<string, string>();
      for (const boton of document.querySelectorAll<HTMLElement>('#visor [data-pregunta]')) {
        const clave = boton.dataset.pregunta!;
        const clase = clave.split(':', clave.startsWith('vista:') ? 2 : 1).join(':');
        if (boton.checkVisibility() && !boton.matches(':disabled') && !una.has(clase))
          una.set(clase, clave);
      }
      return [...una];
    });
    const mal: string[] = [];
    for (const [clase, clave] of claves) {
      await clicEn(`#visor [data-pregunta="${clave}"]`);
      const pregunta = await js(() => {
        const suya = [...document.querySelectorAll('.pregunta-quita')].findLast(una =>
          una.checkVisibility(),
        );
        suya?.scrollIntoView({ block: 'nearest' });
        return [...(suya?.querySelectorAll<HTMLElement>('button') ?? [])].flatMap(boton => {
          const { left, top, width, height } = boton.getBoundingClientRect();
          const encima = document.elementFromPoint(left + width / 2, top + height / 2);
          const accion = boton.matches('.boton-acento, .peligro');
          return boton.contains(encima) ? (accion ? 'hace' : boton.textContent) : [];
        });
      });
      if (!pregunta.includes('hace') || !pregunta.includes('Cancelar'))
        mal.push(`${clase}: ${pregunta.join()}`);
      else await clicEn('.pregunta-quita .boton-texto');
    }
    const clases = claves.map(([clase]) => clase);
    dice(
      clases.some(una => una.startsWith('vista:')) &&
        ['asi-distancia', 'asi-materialidad'].every(una => clases.includes(una)) &&
        mal.length === 0,
      `cada pregunta de la copia se ve con su acción y su “Cancelar” (${clases.join(', ')}${mal.length ? `; mal: ${mal.join('; ')}` : ''})`,
    );
    await clicEn(
      '#lista-pendientes .fila-lista:has([data-pregunta^="asi-distancia:"]) .boton-titulo',
    );
    await clicEn('#pendiente-asi');
    const enSuHoja = await lee('#pendiente .pregunta-quita');
    dice(
      enSuHoja?.botones.map(([texto]) => texto).join() === 'Cancelar,Mandarlo',
      `y la de “Así”, en la hoja del pendiente (${enSuHoja?.texto})`,
    );
    await revisa('“Así” a distancia, en la hoja del pendiente');
    await foto('v-solo-ver-pendiente-asi');
    await clicEn('#pendiente .pregunta-quita .boton-texto');
    await clicEn('#pendiente .hoja-cabeza [aria-label="Cerrar"]');
  });
  await js('dejarDespacho()');
});
