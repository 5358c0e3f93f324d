// Los pendientes que explican algo largo en su hoja: lo que no coincide con lo que la empresa mandó al SAT, lo que sigue
// ante un posible fraude y por qué no baja una muestra; y la cuenta que no cae sola en un rubro. Lo del SAT lo dicen los
// programas de verdad, en una auditoría que se borra.
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CORRECCIONES } from '../../../photo/ejemplo_correcciones.ts';
import { AVANCE_QUIETO } from '../../../photo/ejemplo_panel.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { quitarDeFoto } from '../../../photo/utiles.ts';
import { puedeDecidir } from '../../cimientos/nube/comun/decide.ts';
import type { WhoAmI } from '../../cimientos/nube/comun/registros.ts';
import { ultimoJson } from '../../cimientos/programas/principal/respuesta.ts';
import { tarjetaDe } from '../tarjetas/principal/leer.ts';
import { pendientesDelEjercicio } from './comun/leer.ts';

const QUIETO = { avance: AVANCE_QUIETO, preguntas: [] };
const SOCIO: WhoAmI = {
  rol: 'socio',
  porOmision: false,
  sinNube: false,
  titular: false,
  nombre: 'Jorge Medina',
  personaId: 'p1',
};
const MIRAN = {
  encargado: { pastilla: 'Lo decide el socio que firma', correcciones: CORRECCIONES },
  socio: {
    pastilla: 'Lo decides tú: firmas esta auditoría',
    correcciones: { ...CORRECCIONES, yo: SOCIO, decide: puedeDecidir(SOCIO, CORRECCIONES.firma) },
  },
};
const PASOS = [
  'A quién se le dice:',
  'La asesoría legal:',
  'La autoridad:',
  'Las manifestaciones y el encargo:',
  'Dónde queda documentado:',
];
const SALIO_DE =
  'Lo que salió de la comparación con la contabilidad electrónica que mandó al SAT, en P21: La balanza que dio la empresa no es la que mandó al SAT (marzo y abril de 2026).';

const CONTROL = {
  ejercicio: '2026',
  estado: 'abierta',
  fecha: '2026-10-01',
  materialidad: 'menor',
  tema: 'La prueba de un control',
  papel: 'Tamaño de muestra de clientes',
  rubro: '510',
  a_quien: 'el encargado',
};
const fundamento = (cita: string) => ({
  cita,
  por_que: 'Lo que pide la norma.',
  verificado: false,
  razon: 'se confirma en el ejemplar del despacho',
});
const MUESTRAS = [
  {
    id: 'P31',
    foto: 'desviacion',
    porque: 'harían falta 39 meses sin otra desviación',
    titulo: '¿Se prueban los saldos de clientes sin confiar en la conciliación mensual?',
    observado:
      'Uno de los tres meses revisados de la conciliación de clientes no está firmado. Con esa desviación la muestra no baja: harían falta 39 meses sin otra desviación, y el control sólo corre 12 veces al año.',
    comprobado:
      'La prueba de las conciliaciones de marzo, julio y noviembre, y la calculadora del tamaño de muestra.',
    pregunta:
      '¿Probamos las 56 partidas sin confiar en la conciliación, y anotamos por qué faltó la firma?',
    recomendacion:
      'Sí: con una desviación en tres meses, la posible pasa del 10 % que tolera el despacho, y ampliar la prueba no ayuda.',
    fundamento: fundamento(
      'NIA 330, párrafo 17; NIA 530, párrafos 5, inciso j, y 12; guía de la IFAC para pymes, vol. 2, anexo 17.6-2',
    ),
  },
  {
    id: 'P32',
    foto: 'otro-anio',
    porque: 'una de cada tres auditorías',
    titulo: '¿Se prueba este año la revisión trimestral de partes relacionadas?',
    observado:
      'Su prueba es de 2023 y ya sirvió dos años más. La norma pide probar un control al menos en una de cada tres auditorías: este año toca, y sin probarlo la muestra no baja de 56 partidas a 24.',
    comprobado:
      'La prueba de 2023 y la revisión del tercer trimestre de 2026, que sólo muestra que nada cambió.',
    pregunta: '¿La probamos este año, o probamos las 56 partidas sin confiar en ella?',
    recomendacion:
      'Probarla este año: con dos trimestres se cumple el mínimo del despacho y la muestra baja de 56 a 24 partidas.',
    fundamento: fundamento('NIA 330, párrafos 13 y 14, inciso b'),
  },
];

/** El pendiente del ejemplo y lo que sigue ante él, leídos como los lee el panel. */
async function loQueDicen({ app: { programa } }: Marco) {
  const cwd = mkdtempSync(join(tmpdir(), 'varemo-foto-indicios-'));
  try {
    const { salida } = await programa('contaelec.py', ['ejemplo', '--json'], { cwd });
    const { pendiente, tarjeta, materialidad } = ultimoJson(salida) as Record<string, object>;
    const escribir = (nombre: string, dicho: object) =>
      writeFileSync(join(cwd, '_control', nombre), JSON.stringify(dicho));
    const suyo = { id: 'P21', ejercicio: '2026', estado: 'abierta', fecha: '2026-06-10' };
    mkdirSync(join(cwd, '_control'));
    escribir('alta.json', { empresa: 'Muestra', ejercicios: { 2026: {} } });
    escribir('pendientes.json', {
      version: 1,
      materialidades: { 2026: materialidad },
      pendientes: [{ ...suyo, ...pendiente, materialidad: 'ejecucion' }],
    });
    await programa('indicios.py', ['anotar', '--ejercicio', '2026', '--json'], { cwd });
    const dicho = JSON.parse(readFileSync(join(cwd, '_control/pendientes.json'), 'utf8'));
    const pendientes = pendientesDelEjercicio(dicho, '2026', new Map(), AVANCE_QUIETO);
    return { pendientes, tarjeta: tarjetaDe({ id: 'Q95', estado: 'abierta', ...tarjeta }) };
  } finally {
    await quitarDeFoto(cwd);
  }
}

/** La hoja de un pendiente como se lee. */
const leer = ({ js }: Marco) =>
  js(() => {
    const detalle = document.querySelector('#pendiente-detalle')!;
    const orilla = detalle.getBoundingClientRect().right + 1;
    const limpio = (uno: Element) => uno.textContent!.replace(/\s+/g, ' ').trim();
    const textos = (cual: string) =>
      [...document.querySelectorAll(`#pendiente ${cual}`)].map(limpio);
    return {
      titulo: textos('#pendiente-titulo')[0]!,
      detalle: limpio(detalle),
      pie: textos('#pendiente-pie')[0]!,
      chips: textos('#pendiente-chips .chip'),
      pasos: textos('.pasos-indicio strong'),
      recomienda: textos('.pasos-indicio li > span'),
      normas: textos('.pasos-indicio .paso-norma').length,
      botones: ['asi', 'platicar'].filter(uno =>
        document.querySelector(`#pendiente-${uno}`)!.checkVisibility(),
      ),
      adentro: [...detalle.querySelectorAll('*')].every(
        uno => uno.getBoundingClientRect().right <= orilla,
      ),
    };
  });

/** Lo que ofrece y avisa el renglón de un pendiente en la lista. */
const leerRenglon = ({ js }: Marco, id: string) =>
  js(cual => {
    const fila = document.querySelector(`#pendientes-filas [data-pendiente="${cual}"]`)!;
    const textos = (que: string) => [...fila.querySelectorAll(que)].map(uno => uno.textContent);
    return {
      botones: textos('.botones-pendiente button'),
      nota: textos('.nota-papel').join(' '),
      cuanto: textos('.pendiente-cuanto').join(' '),
    };
  }, id);

export const indicios = recorrido({ nombre: 'indicios' }, async marco => {
  const { js, crearDice, panel, clicEn, hasta, parte, revisa, foto } = marco;
  const enSuHoja = async (id: string, adentro: () => Promise<unknown>) => {
    await clicEn(`#pendientes-filas [data-pendiente="${id}"] .boton-titulo`);
    await hasta(`document.querySelector('#pendiente').checkVisibility()`);
    await adentro();
    await clicEn('#pendiente .hoja-cabeza [aria-label="Cerrar"]');
    await hasta(`!document.querySelector('#pendiente').checkVisibility()`);
  };
  const hastaAbajo = () => js(() => document.querySelector('#pendiente-cuerpo')!.scrollTo(0, 1e9));

  const dice = crearDice('contaelec');
  const { pendientes, tarjeta } = await loQueDicen(marco);
  const sigue = pendientes?.abiertas.find(({ delSocio }) => delSocio)?.id ?? '';
  await panel({ ...QUIETO, pendientes, correcciones: CORRECCIONES });
  await clicEn('#lista-pendientes .plegable-boton');

  const { cuanto } = await leerRenglon(marco, 'P21');
  dice(
    cuanto.includes('$') && cuanto.includes('materialidad'),
    `en la lista, cuánto pesa (${cuanto})`,
  );
  await parte('lo que no coincide con el SAT', () =>
    enSuHoja('P21', async () => {
      const { titulo, detalle, chips, botones, adentro } = await leer(marco);
      dice(
        titulo.includes('no es la que mandó al SAT') &&
          [
            'No coinciden 2 cuentas en marzo de 2026. En abril de 2026 sólo se arrastra esa diferencia',
            'se comparó contra su complementaria',
            'Cuadran, cuenta por cuenta: enero y febrero de 2026',
            'De mayo de 2026 no está la del SAT',
          ].every(uno => detalle.includes(uno)),
        `encargado: el título y lo que no cuadra, corto, con los meses que cuadran y el que falta (${titulo}: ${detalle})`,
      );
      dice(
        detalle.includes('pasa la materialidad de ejecución') &&
          chips.includes('Prioritario') &&
          botones.length === 2 &&
          adentro,
        `encargado: cuánto pesa, prioritario, “Así” y “Platicarlo”, todo dentro de su hoja (${chips}; ${botones})`,
      );
      dice(
        !/contaelec|\.(py|json)(?!\w)/.test(`${titulo} ${detalle}`),
        'encargado: ni un nombre de programa ni de archivo de Varemo',
      );
      await revisa('lo que no cuadra con lo que mandó al SAT, como encargado');
      await foto('contaelec-cruce-encargado');
      await hastaAbajo();
      await revisa('lo que no cuadra con lo que mandó al SAT, abajo');
      await foto('contaelec-cruce-encargado-abajo');
    }),
  );

  for (const [quien, { pastilla, correcciones }] of Object.entries(MIRAN)) {
    const leyes = crearDice('vuelta-leyes');
    const decide = quien === 'socio';
    await parte(`lo que sigue ante un indicio, como ${quien}`, async () => {
      await panel({ ...QUIETO, pendientes, correcciones });
      const { botones: ofrece, nota } = await leerRenglon(marco, sigue);
      leyes(
        ofrece.includes('Platicarlo') &&
          ofrece.includes('Así') === decide &&
          nota.includes('Lo decide el socio que firma') !== decide,
        `en la lista, como ${quien}: ${decide ? 'con “Así”' : 'sin “Así”, con su nota y “Platicarlo”'} (${ofrece}; ${nota})`,
      );
      await enSuHoja(sigue, async () => {
        const { titulo, detalle, pie, chips, pasos, recomienda, normas, botones, adentro } =
          await leer(marco);
        leyes(
          pasos.join() === PASOS.join() &&
            recomienda.length === PASOS.length &&
            recomienda.every(una => una.length > 15) &&
            normas === PASOS.length &&
            adentro,
          `${quien}: los cinco pasos, uno por renglón, cada uno con lo que recomienda y su norma, dentro de su hoja (${pasos}; ${recomienda.map(una => una.length)}; ${normas})`,
        );
        leyes(
          titulo.includes('Ante un posible fraude') && detalle.includes(SALIO_DE),
          `${quien}: de dónde salió (${detalle})`,
        );
        leyes(chips.includes(pastilla), `${quien}: la pastilla “${pastilla}” (${chips})`);
        leyes(
          botones.join() === (decide ? 'asi,platicar' : 'platicar') &&
            pie.includes('Lo decide el socio que firma, desde su cuenta') !== decide,
          `${quien}: ${decide ? '“Así” y “Platicarlo”' : 'sin “Así”, con “Platicarlo” y su nota'} (${botones}; ${pie})`,
        );
        await revisa(`Lo que sigue ante un indicio, como ${quien}`);
        await foto(`leyes-pendiente-${quien}`);
        if (decide) return;
        await hastaAbajo();
        await revisa('Lo que sigue ante un indicio, abajo');
        await foto('leyes-pendiente-encargado-abajo');
      });
    });
  }

  await parte('por qué no baja una muestra', async () => {
    const controles = crearDice('controles2');
    const suyos = MUESTRAS.map(una => ({ ...CONTROL, ...una }));
    await panel({
      pendientes: pendientesDelEjercicio({ pendientes: suyos }, '2026', new Map(), AVANCE_QUIETO),
      ...QUIETO,
      correcciones: CORRECCIONES,
    });
    for (const { id, foto: nombre, porque } of MUESTRAS) {
      const { botones: ofrece } = await leerRenglon(marco, id);
      controles(
        ofrece.join() === 'Así,Platicarlo',
        `${id}: en la lista, con “Así” y “Platicarlo” (${ofrece})`,
      );
      await enSuHoja(id, async () => {
        const { detalle, botones } = await leer(marco);
        controles(
          detalle.includes(porque) && detalle.includes('no baja') && botones.length === 2,
          `${id}: por qué no baja la muestra, en palabras de la persona, con “Así” y “Platicarlo” (${botones}; ${detalle})`,
        );
        await revisa(`por qué no baja la muestra: ${nombre}`);
        await foto(`controles2-${nombre}`);
      });
    }
  });

  await parte('la cuenta sin rubro', async () => {
    await js(() => {
      document.querySelector<HTMLElement>('#saludo')!.hidden = true;
      window.agrandarChat(true);
    });
    await panel({ ...QUIETO, preguntas: [tarjeta] });
    await hasta(`document.querySelector('#mensajes [data-id="Q95"]')`);
    const { texto, botones } = await js(() => {
      const suya = document.querySelector('#mensajes [data-id="Q95"]')!;
      suya.scrollIntoView({ block: 'start', behavior: 'instant' });
      return {
        texto: suya.textContent!.replace(/\s+/g, ' '),
        botones: [...suya.querySelectorAll('.pregunta-botones button')].map(uno => uno.textContent),
      };
    });
    dice(
      texto.includes('El rubro de la cuenta 1801') &&
        texto.includes('¿A qué rubro va la cuenta 1801 Depósitos en garantía') &&
        botones.join() === 'Así,Platicarlo',
      `la cuenta que no cae sola en un rubro, como tarjeta, con “Así” y “Platicarlo” (${botones})`,
    );
    dice(
      texto.includes('Al rubro 4500 otros activos y cargos diferidos') &&
        texto.includes('los años que sigan') &&
        !/[«»]/.test(texto),
      `trae lo que recomienda, que queda anotado para lo que sigue, y comillas normales (${texto})`,
    );
    await revisa('la cuenta que no cae sola en un rubro');
    await foto('contaelec-rubro-tarjeta');
  });
});
