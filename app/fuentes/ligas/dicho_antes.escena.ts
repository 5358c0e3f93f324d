// Lo que va a salir peor se dice antes, con lo que se puede hacer: los papeles sin ligas, el OneDrive del despacho, lo
// que se le pide al equipo y la cita que falta verificar.

import { yaLoMande } from '../../../photo/antes.ts';
import { cartaAlEquipo } from '../../../photo/ejemplo_equipo.ts';
import { EMPRESA } from '../../../photo/ejemplos.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import type { VisorRecord } from '../../cimientos/panel/comun/registro.ts';
import { pendientesDelEjercicio } from '../../dudas/pendientes/comun/leer.ts';
import { paraElVisor } from '../../equipo/entre_compus/comun/visor.ts';
import { foto as delReparto } from '../../equipo/reparto/principal/ejemplo.ts';
import { foto as abierto } from '../leyes/principal/ejemplo.ts';
import { aviso as deLigas } from './comun/aviso.ts';
import type { VistaOneDrive } from './comun/registros.ts';
import { CODIGO, foto as delOneDrive } from './principal/ejemplo.ts';

const QUIEN = 'Ana Ruiz';
const APLICACION = '7d3c1e5a-0000-4000-8000-00000000c0de';
const LISTA = { aplicacion: APLICACION, directorio: APLICACION };
const ONEDRIVE = 'OneDrive del despacho';
/** Cómo está en esta compu, lo que se lee y cuántos datos pide. */
const MOMENTOS: [estado: string, VistaOneDrive, dice: string, campos: number][] = [
  ['sin', { aplicacion: null, directorio: null, conectado: false }, 'Falta la aplicación', 2],
  ['codigo', { ...LISTA, conectado: false, codigo: CODIGO }, CODIGO.codigo, 0],
  ['conectado', { ...LISTA, conectado: true }, 'Conectado', 0],
];

const PENDIENTE = {
  id: 'P7',
  ejercicio: '2026',
  estado: 'abierta',
  rubro: '500',
  fecha: '2026-10-02',
  titulo: '¿Bastan los pagos posteriores para el proveedor que no contestó?',
  fundamento: {
    cita: 'NIA 505, párrafo 12',
    verificado: false,
    razon: 'sin el libro de las NIA del despacho',
    por_que: 'Sin respuesta, se aplican procedimientos alternativos.',
  },
  recomendacion: 'Sí: los pagos de octubre cubren el saldo al cierre.',
};
const PIDE = `Hola, equipo:

Para seguir con la auditoría de 2026 de ${EMPRESA} necesitamos su ayuda:

**Vuelvan a sacar del sistema, tal cual y todos el mismo día:**

- “Balanza enero.xlsx” trae una columna que las de otros meses no traen: “Notas” (columna I), en la hoja “Balanza”.

Por qué: si a un reporte le agregan algo, o entre uno y otro cambia una póliza, ya no se sabe cuál saldo es el bueno.

**Mándenlos sin contraseña, o dígannos cuál es:**

- “Integración de bancos.xlsx”

Por qué: sin ella no se pueden leer, y lo que dicen no entra a ningún papel.

**Para cerrar lo que quedó pendiente:**

- Suban la autorización del traspaso de agosto. (P4) Evidencia: estado de cuenta de agosto.
  - Por qué: sin la autorización no se sabe si el traspaso es de la empresa.

Trabajen en una copia: los reportes del sistema y los archivos del cliente no se abren para corregirlos.

Súbanlo a la carpeta del equipo, o contesten este mensaje. ¡Gracias!`;

const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
/** Cada cosa que se pide por un archivo, con el suyo. */
const DETALLE = [
  [
    'Vuelvan a sacar del sistema, tal cual y todos el mismo día:',
    'Balanza enero.xlsx',
    'Balanzas',
    'Trae una columna que las de otros meses no traen: “Notas” (columna I), en la hoja “Balanza”',
  ],
  [
    'Mándenlos sin contraseña, o dígannos cuál es:',
    'Integración de bancos.xlsx',
    'Bancos',
    'No se abre sin su contraseña',
  ],
] as const;

const DETENIDOS = [
  { archivo: 'Cédula de balanza de julio.xlsx', carpeta: 'Balanzas', desde: '25 de octubre' },
  { archivo: 'Sumaria con el auxiliar de bancos de la cuenta 4521 de enero a agosto.xlsx' },
].map(uno => ({
  carpeta: null,
  motivo: 'En duda',
  desde: '28 de octubre',
  alEquipo: uno.carpeta !== undefined,
  ...uno,
}));

/** Lo que el filtro de la carpeta del equipo detuvo: su renglón, su hoja y la plática. */
async function detenidosDelEquipo(marco: Marco, registro: Partial<VisorRecord>) {
  const { panel, dice, clicEn, lee, hasta, revisa, foto } = marco;
  const mensaje = { cosas: [], texto: '', mandado: null, detenidos: DETENIDOS };
  await panel({ ...registro, pedirEquipo: mensaje });
  const suya = '#te-espera [data-clave="detenidos"]';
  const fila = await lee(suya);
  dice(
    fila?.texto.includes('Archivos del equipo detenidos · 2') &&
      fila.texto.includes('el primero, desde el 25 de octubre'),
    `en «Te espera», cuántos archivos detuvo el filtro y desde cuándo (${fila?.texto})`,
  );
  await clicEn(`${suya} .ver`);
  const hoja = await lee('#detenidos-hoja');
  dice(
    hoja?.seVe &&
      ['Te espera · 2', 'De “Balanzas” · En duda, desde el 25 de octubre · va en'].every(parte =>
        hoja.texto.includes(parte),
      ),
    `la hoja dice de cada uno de dónde es y desde cuándo (${hoja?.texto.slice(0, 400)})`,
  );
  await revisa('los archivos del equipo detenidos');
  await foto('detenidos-hoja');
  await clicEn('#detenidos-pie button');
  const sobre = await lee('#sobre-chat');
  dice(
    sobre?.seVe && sobre.texto.includes('Te espera › Archivos del equipo detenidos'),
    `«Platicarlo» la lleva al chat (${sobre?.texto})`,
  );
  await clicEn('#sobre-quitar');
  await panel({ ...registro, pedirEquipo: { ...mensaje, detenidos: [] } });
  dice(await hasta(`!document.querySelector('${suya}')`, 3000), 'ya decididos, su renglón se va');
}

export const dichoAntes = recorrido({ nombre: 'dicho_antes', etiqueta: 'q4' }, async marco => {
  const { app, js, dice, panel, pon, clicEn, hasta, lee, revisa, foto } = marco;
  const traer = (donde: string, block: 'start' | 'center' = 'start') =>
    js((cual, a) => document.querySelector(cual)!.scrollIntoView({ block: a }), donde, block);
  const abre = (seccion: string) => clicEn(`${seccion} .plegable-boton`);

  pon(delReparto, { aviso: await cartaAlEquipo(app, QUIEN) });
  const detalle = DETALLE.map(([titulo, archivo, carpeta, dice]) => ({
    titulo,
    archivos: [{ archivo, carpeta, cosas: [dice] }],
  }));
  const cosas = [
    ...detalle.map(({ titulo }) => titulo),
    'Suban la autorización del traspaso de agosto',
  ];
  const registro = {
    ligas: deLigas('sin_permiso', null),
    equipo: paraElVisor({ estado: { activo: true } }, () => ''),
    pedirEquipo: { cosas, detalle, texto: PIDE, mandado: null },
    pendientes: pendientesDelEjercicio({ pendientes: [PENDIENTE] }, '2026', new Map(), null),
  };
  await panel(registro);

  await clicEn('#aviso-ligas .aviso-cabeza');
  await traer('#aviso-ligas', 'center');
  const ligas = await lee('#cuerpo-aviso-ligas');
  dice(
    ligas?.seVe &&
      ligas.texto.includes('Falta conectar el OneDrive del despacho') &&
      ligas.texto.includes('sólo en texto') &&
      igual(ligas.botones, [
        ['Entendido', ''],
        ['Conectar OneDrive', 'principal'],
      ]),
    `lo que falta para las ligas, con lo que pasa si no y su salida (${JSON.stringify(ligas?.botones)})`,
  );
  await revisa('el aviso al prender las ligas');
  await foto('q4-aviso-ligas');
  await clicEn('#aviso-ligas .aviso-cabeza');

  for (const [estado, vista, marca, campos] of MOMENTOS) {
    pon(delOneDrive, { estado: vista });
    await js(cual => window.abrirCuentaEn(cual), ONEDRIVE);
    // Lo de Claude llega al último, y mueve lo demás.
    await hasta(`/Cambiar de cuenta/.test(document.querySelector('#cuenta-cuerpo').textContent)`);
    const parte = await js(titulo => {
      const suya = [...document.querySelectorAll('#cuenta-cuerpo .leyes-bloque')].find(
        una => una.querySelector('h3')?.textContent === titulo,
      );
      suya?.scrollIntoView({ block: 'center' });
      return {
        texto: suya?.textContent?.replace(/\s+/g, ' ').trim() ?? '',
        principales: suya?.querySelectorAll('.boton-acento').length ?? 9,
        campos: suya?.querySelectorAll('input').length ?? 9,
      };
    }, ONEDRIVE);
    dice(
      parte.texto.includes(marca) && parte.principales <= 1 && parte.campos === campos,
      `«OneDrive del despacho» en Tu cuenta: ${estado} (${parte.texto.slice(0, 90)}…)`,
    );
    await revisa(`Tu cuenta, OneDrive del despacho (${estado})`);
    await foto(`q4-cuenta-onedrive${estado === 'sin' ? '' : `-${estado}`}`);
    const admin = await js(titulo => {
      const suya = [...document.querySelectorAll('#cuenta-cuerpo .leyes-bloque')].find(
        una => una.querySelector('h3')?.textContent === titulo,
      )!;
      const caja = [...suya.querySelectorAll('details')].find(una =>
        una.textContent!.startsWith('Para quien administra el Microsoft 365 del despacho'),
      )!;
      const chip = caja.querySelector('.chip')!;
      const visto = {
        plegado: !caja.open,
        campos: [...suya.querySelectorAll('input')].filter(uno => uno.checkVisibility()).length,
        chip: `${chip.textContent} ${chip.className.replace('chip', '').trim()}`,
      };
      caja.id = 'onedrive-admin';
      return visto;
    }, ONEDRIVE);
    marco.crearDice('z')(
      admin.plegado &&
        admin.campos === 0 &&
        admin.chip === (vista.aplicacion ? 'Lista ok' : 'Falta la aplicación warn'),
      `lo de quien administra el Microsoft 365, plegado y con cómo va (${JSON.stringify(admin)})`,
    );
    if (!vista.aplicacion) {
      await clicEn('#onedrive-admin > summary');
      await traer('#onedrive-admin');
      await revisa('Tu cuenta, OneDrive abierto');
      await foto('z-onedrive-abierto');
    }
    await clicEn('#cuenta-cerrar');
  }

  await abre('#lista-pedir-equipo');
  await traer('#lista-pedir-equipo');
  const pide = await lee('#lista-pedir-equipo');
  dice(
    pide?.seVe &&
      ['Lo que se le pide al equipo', 'Trabajen en una copia', 'Por qué:'].every(parte =>
        pide.texto.includes(parte),
      ) &&
      pide.botones.some(uno => igual(uno, ['Copiar el mensaje', 'principal'])) &&
      pide.botones.some(([uno]) => uno === 'Ya lo mandé'),
    'lo que se le pide al equipo, aparte del cliente, cada cosa con su porqué, con «Copiar el mensaje» y «Ya lo mandé»',
  );
  await revisa('lo que se le pide al equipo');
  await foto('q4-pedir-equipo');
  await clicEn('#pedir-equipo-detalle summary');
  await traer('#pedir-equipo-detalle', 'center');
  const archivos = await lee('#pedir-equipo-detalle');
  dice(
    archivos?.seVe && archivos.texto.includes('En la carpeta “Balanzas”'),
    'el detalle, archivo por archivo, con su carpeta',
  );
  await foto('q4-pedir-equipo-detalle');
  await yaLoMande(
    marco,
    ...(['#pedir-equipo-mandado', '#cuerpo-pedir-equipo'] as const),
    ...(['¿Ya mandaste el mensaje?', 's-ya-lo-mande-equipo'] as const),
  );
  await abre('#lista-pedir-equipo');

  await detenidosDelEquipo(marco, registro);
  await panel(registro);

  await clicEn('#aviso-al-equipo .aviso-cabeza');
  await clicEn('#aviso-al-equipo summary');
  await traer('#aviso-al-equipo');
  const alEquipo = await lee('#aviso-al-equipo');
  dice(
    alEquipo?.seVe &&
      ['tres carpetas suyas', 'Tres favores', 'NIA 230'].every(parte =>
        alEquipo.texto.includes(parte),
      ) &&
      alEquipo.botones.some(uno => igual(uno, ['Copiar el aviso', 'principal'])),
    `al trabajar en equipo, el aviso al equipo ya lleno, con «Copiar el aviso» y «Ya lo mandé» (${JSON.stringify(alEquipo?.botones)}; «${alEquipo?.texto.slice(0, 160)}»)`,
  );
  await revisa('el aviso al equipo');
  await foto('q4-aviso-equipo');
  await clicEn('#aviso-al-equipo .aviso-cabeza');

  await js('varemo.leyes().then(pintarLeyes)');
  await abre('#lista-pendientes');
  await traer('#lista-pendientes');
  pon(abierto, { abiertas: [] });
  await clicEn('#lista-pendientes .ver-norma');
  await hasta(`fotografo.seLeeAhi('Nueva Zelanda')`);
  const norma = await lee('#lista-pendientes');
  dice(
    norma?.texto.includes('NIA 505, párrafo 12 (por verificar)') &&
      norma.botones.some(([uno]) => uno === 'Ver la norma') &&
      norma.texto.includes('Nueva Zelanda') &&
      abierto.abiertas.some(una => una.endsWith('isa-nz-505/#12')),
    `«Ver la norma» junto a la cita por verificar: abre la página oficial gratuita y dice de dónde es (${JSON.stringify(norma?.botones)}; «${norma?.texto.slice(0, 200)}»; ${JSON.stringify(abierto.abiertas)})`,
  );
  await revisa('Ver la norma');
  await foto('q4-ver-norma');
});
