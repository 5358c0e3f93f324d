// Las plantillas predeterminadas que llegan a una auditoría ya preparada: las pone el programa de verdad, en una
// que se borra, y el panel cuenta lo que hizo y pregunta por la que cambió una persona.
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { quitarDeFoto } from '../../../photo/utiles.ts';
import { ultimoJson } from '../../cimientos/programas/principal/respuesta.ts';
import { pendientesDelEjercicio } from '../../dudas/pendientes/comun/leer.ts';
import { foto as contestados } from '../../dudas/pendientes/principal/ejemplo.ts';

const QUIEN = 'Ana Ruiz';
const BANCOS = ['500 EFECTIVO - BANCOS', 'Conciliación de bancos'] as const;
const ARQUEO = ['500 EFECTIVO - ARQUEO', 'Arqueo de caja'] as const;
const FONDOS = ['500 EFECTIVO - FONDOS FIJOS', 'Fondo fijo de caja'] as const;
const EMPRESA = 'Comercial Inventada del Centro, S.A. de C.V.';
const rutaDe = (papel: string) => `500 EFECTIVO/${papel}.xlsx`;

interface Dicho {
  nuevas: string[];
  corregidas: string[];
  suyas: string[];
  pendiente?: string;
  textos: string[];
}

/** La auditoría se prepara, alguien le cambia una plantilla, y la biblioteca trae noticias. */
async function ponerAlDia({ app: { programa } }: Marco, casa: string) {
  const trabajo = join(casa, EMPRESA);
  const biblioteca = join(casa, 'biblioteca');
  const escribir = (ruta: string, dice: string) => {
    mkdirSync(dirname(ruta), { recursive: true });
    writeFileSync(ruta, dice);
  };
  const anotar = (cual: string, dice: object) =>
    escribir(join(trabajo, '_control', cual), JSON.stringify(dice));
  const traer = (...plantillas: (readonly [string, string, version: string])[]) => {
    for (const [, papel, version] of plantillas)
      escribir(join(biblioteca, rutaDe(papel)), `PK libro de ejemplo: ${version}`);
    const renglones = plantillas.map(([instructivo, papel]) =>
      [instructivo, papel, 'Varemo', rutaDe(papel)].join('\t'),
    );
    const lista = ['instructivo\tpapel\tempresa\truta', ...renglones, ''].join('\n');
    escribir(join(biblioteca, 'PLANTILLAS_PREDETERMINADAS.tsv'), lista);
  };
  const poner = async () => {
    // Nada de lo de esta compu se lee ni se toca.
    const conEntorno = {
      VAREMO_PLANTILLAS: biblioteca,
      VAREMO_NUBE: join(casa, 'nube.json'),
      VAREMO_FILA: join(casa, 'fila'),
      VAREMO_VISTAS: join(casa, 'vistas'),
    };
    const orden = ['.', '--json'] as const;
    const { codigo, salida } = await programa('plantillas_predeterminadas.py', orden, {
      cwd: trabajo,
      conEntorno,
      limite: 120_000,
    });
    if (codigo !== 0) throw new Error(`las plantillas no se pusieron: ${salida}`);
    return ultimoJson(salida) as Dicho;
  };

  anotar('alta.json', { empresa: EMPRESA, ejercicios: { 2026: { carpetas: {}, espejos: {} } } });
  const avance = {
    preparacion: { estado: 'lista' as const },
    rubros: [{ clave: '500', nombre: 'Efectivo' }],
    papeles: [{ rubro: '500', nombre: BANCOS[1], estado: 'pendiente' as const }],
  };
  anotar('avance.json', { version: 1, ejercicios: { 2026: avance } });
  traer([...BANCOS, 'versión 1'], [...ARQUEO, 'versión 1']);
  await poner();
  const suya = join(trabajo, '_PLANTILLAS PREDETERMINADAS', rutaDe(ARQUEO[1]));
  // Sólo se cambia una que ya está.
  readFileSync(suya);
  writeFileSync(suya, 'PK el arqueo, con lo que le cambió el encargado');
  traer(
    [...BANCOS, 'versión 2, corregida'],
    [...ARQUEO, 'versión 2, corregida'],
    [...FONDOS, 'nueva'],
  );
  const dicho = await poner();
  const anotados = JSON.parse(readFileSync(join(trabajo, '_control/pendientes.json'), 'utf8'));
  return { dicho, pendientes: pendientesDelEjercicio(anotados, '2026', new Map(), null) };
}

const FILA = '#pendientes-filas > [data-pendiente="P1"]';

export const plantillas = recorrido(
  { nombre: 'plantillas', etiqueta: 'arreglos-real' },
  async marco => {
    const { js, dice, panel, clicEn, hasta, lee, pon, revisa, foto } = marco;
    const casa = mkdtempSync(join(tmpdir(), 'varemo_foto_arreglos_real_'));
    const { dicho, pendientes } = await ponerAlDia(marco, casa).finally(() => quitarDeFoto(casa));
    const { nuevas, corregidas, suyas, pendiente, textos } = dicho;
    const cuentas = [nuevas.length, corregidas.length, suyas.length, pendiente];
    dice(
      cuentas.join() === '1,1,1,P1',
      `la biblioteca trajo una nueva, una corregida y una que cambió una persona: ${JSON.stringify(cuentas)}`,
    );

    await js(quien => localStorage.setItem('varemo-quien', quien), QUIEN);
    const mientras = { horas: null, partes: [], espera: [], gasto: null, hechos: textos };
    await panel({ mientras, pendientes });
    const cuenta = await lee('#mientras');
    const todo = (await lee('#visor'))?.texto ?? '';
    dice(
      cuenta?.seVe &&
        cuenta.texto.includes(
          'Llegaron 2 plantillas predeterminadas de Varemo: 1 nueva (“Fondo fijo de caja”) y 1 corregida (“Conciliación de bancos”)',
        ) &&
        cuenta.texto.includes('Los papeles ya hechos no cambian') &&
        cuenta.texto.includes('Otra corregida espera tu respuesta en “Lo que espera de ti”') &&
        textos.length === 2 &&
        !/\.py|\.xlsx|_PLANTILLAS|_control|INDICE/.test(todo),
      `«Mientras no estabas» dice qué plantillas llegaron y cuál espera a la persona, sin rutas ni nombres de programas (${cuenta?.texto.slice(0, 220)})`,
    );
    await revisa('«Mientras no estabas», las plantillas que llegaron');
    await foto('arreglos-real-mientras-plantillas');

    await clicEn('[data-seccion="pendientes"] .plegable-boton');
    await hasta(`document.querySelector('${FILA}')?.checkVisibility()`);
    const centrar = () =>
      js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), FILA);
    const botones = async () => (await lee(`${FILA} .botones-pendiente`))?.botones ?? [];
    await centrar();
    const tarjeta = await lee(FILA);
    const ofrece = await botones();
    dice(
      tarjeta?.texto.includes('¿se usa la corregida?') &&
        JSON.stringify(ofrece) === '[["Así","principal"],["Platicarlo",""]]' &&
        !tarjeta.texto.includes('Falta saber cuánto'),
      `la tarjeta de la corregida: su pregunta, con “Así” (el principal) y “Platicarlo”, sin “Falta saber cuánto” (no hay cifra) (${JSON.stringify(ofrece)} ${tarjeta?.texto.slice(0, 160)})`,
    );
    await revisa('la plantilla corregida que cambió una persona, en «Lo que espera de ti»');
    await foto('arreglos-real-pendiente-plantilla');

    await clicEn(`${FILA} .botones-pendiente .boton-acento`);
    await hasta(`document.querySelector('${FILA} .pregunta-quita')?.checkVisibility()`);
    const pregunta = await lee(`${FILA} .pregunta-quita`);
    const titulo = await lee(`${FILA} .pregunta-quita-titulo`);
    dice(
      titulo?.texto === '¿Usar la corregida?' &&
        pregunta?.botones.map(([texto]) => texto).join() === 'Cancelar,Usar la corregida' &&
        pregunta.texto.includes('la pone la app en este momento') &&
        pregunta.texto.includes('queda guardada aparte, con sus cambios') &&
        !pregunta.texto.includes('rutina'),
      `“Así” pregunta antes y dice lo que de veras pasa: la pone la app ya, y la de aquí queda aparte (${JSON.stringify(pregunta)})`,
    );
    await revisa('“Así” en la plantilla corregida, su pregunta');
    await foto('arreglos-real-pendiente-plantilla-pregunta');

    pon(contestados, { respuestas: [] });
    await clicEn(`${FILA} .pregunta-quita .boton-acento`);
    await hasta(`!document.querySelector('${FILA} .pregunta-quita')`);
    await js('varemo.visor().then(pintarVisor)');
    await centrar();
    const pastillas = await js(
      cual => [...document.querySelectorAll(`${cual} .chip`)].map(uno => uno.textContent),
      FILA,
    );
    const quedan = (await botones()).map(([texto]) => texto);
    const respuestas = contestados.respuestas.map(({ id, quien }) => [id, quien]);
    dice(
      JSON.stringify(respuestas) === JSON.stringify([['P1', QUIEN]]) &&
        pastillas.includes('Ya se usa la corregida') &&
        quedan.join() === 'Platicarlo',
      `ya contestada, la tarjeta dice que ya se usa (no que la aplica la rutina) y sólo queda “Platicarlo” (${JSON.stringify([respuestas, pastillas, quedan])})`,
    );
    await revisa('la plantilla corregida, ya en uso');
    await foto('arreglos-real-pendiente-plantilla-usada');
  },
);
