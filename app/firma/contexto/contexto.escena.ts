// El giro de la empresa contra su sector y lo que se suele encontrar en él; lo que cambió entre dos borradores; y el resumen
// del socio, en la voz de la compu.

import { crearBloques, igual } from '../../../photo/bloques.ts';
import { lee } from '../../../photo/escena.ts';
import { recorrido } from '../../../photo/marco.ts';
import type { Js } from '../../../photo/pagina.ts';
import { ejemploCierre } from '../cierre/comun/ejemplo.ts';
import { ejemplo, type Momento } from './comun/ejemplo.ts';

const SECTOR = '#contexto-sector';
const ESCUCHAR = '[data-doc="socio"] [data-escucha]';
const suyo = (momento: Momento = 'listo') => ({ contexto: ejemplo(momento) });

const DE_INTERNET = { name: 'Voz de internet', lang: 'es-MX', localService: false };
const VOCES = [
  DE_INTERNET,
  { name: 'Voz de España', lang: 'es-ES', localService: true },
  { name: 'Voz de México', lang: 'es-MX', localService: true },
];
const SIN_ESPANOL = [DE_INTERNET, { name: 'English voice', lang: 'en-US', localService: true }];

interface Voz {
  dichos: { texto: string; voz: string; local: boolean }[];
  calladas: number;
}

/** Desde aquí la página habla con esas voces, y lo que diría queda escrito. */
const conVoces = (js: Js, voces: object[]) =>
  js(suyas => {
    const voz: Voz = { dichos: [], calladas: 0 };
    const speechSynthesis = {
      getVoices: () => suyas,
      speak: ({ text, voice }: { text: string; voice: SpeechSynthesisVoice }) =>
        voz.dichos.push({ texto: text, voz: voice.name, local: voice.localService }),
      cancel() {
        voz.calladas++;
      },
      addEventListener() {},
    };
    class SpeechSynthesisUtterance {
      text: string;
      constructor(text: string) {
        this.text = text;
      }
    }
    Object.defineProperty(window, 'speechSynthesis', {
      value: speechSynthesis,
      configurable: true,
    });
    Object.assign(window, { SpeechSynthesisUtterance, voz });
  }, voces);

const delSocio = async (js: Js) => {
  const { texto: mensaje } = (await lee(js, '[data-doc="socio"] .cierre-mensaje'))!;
  const { botones } = (await lee(js, '[data-doc="socio"]'))!;
  const { voz } = await js(() => ({ voz: (window as unknown as { voz: Voz }).voz }));
  return { ...voz, mensaje, botones: botones.map(([dice]) => dice) };
};

export const contexto = recorrido({ nombre: 'contexto' }, async marco => {
  const { clicEn, dice, foto, hasta, js, revisa } = marco;
  const { leeBloque, pinta, pintaCopia, traer } = crearBloques(marco);
  const cuenta = () =>
    js(() => {
      const suya = document.querySelector('#cuenta-contexto')!;
      return [suya.textContent!, suya.className] as const;
    });
  const texto = async (donde: string) => {
    const visto = await lee(js, donde);
    return visto?.seVe ? visto.texto : null;
  };

  await pinta('#lista-contexto', suyo());
  const [dicha, clases] = await cuenta();
  const seccion = await leeBloque('#lista-contexto');
  dice(
    seccion?.icono &&
      seccion.titulo === 'El giro de la empresa' &&
      dicha === '2 fuera de lo típico' &&
      /\bwarn\b/.test(clases),
    `la sección, con su ícono y su cuenta en amarillo (${JSON.stringify([seccion?.titulo, dicha, clases])})`,
  );
  const giro = await texto('#contexto-giro');
  dice(
    giro?.includes(
      'Su giro: 4311 · Comercio al por mayor de abarrotes y alimentos (de su constancia de situación fiscal',
    ),
    `dice su giro y de dónde sale (${giro})`,
  );
  const sector = await leeBloque(SECTOR);
  const chips = sector?.filas.map(({ chip }) => chip);
  dice(
    igual(chips, [
      'Arriba del giro',
      'En lo típico',
      'Arriba del giro',
      'En lo típico',
      'Falta su cifra',
    ]),
    `cada indicador con su pastilla (${JSON.stringify(chips)})`,
  );
  const margen = sector?.filas[0]?.texto;
  dice(
    [
      'El giro: de 17 % a 24 % (en el país, 21 %)',
      'La empresa: 31 % (el año anterior, 29 %)',
      'Qué esperar: Arriba de lo típico',
    ].every(frase => margen?.includes(frase)),
    `el margen bruto: lo típico del giro, el de la empresa y qué esperar en el analítico (${margen})`,
  );
  const fuente = await texto('#contexto-sector-fuente');
  const enNegritas = await texto('#contexto-sector-fuente strong');
  dice(
    fuente?.startsWith('Fuente: INEGI, Censos Económicos 2024') &&
      fuente.endsWith('los calcula Varemo con sus cifras: no son del INEGI.') &&
      enNegritas === 'Fuente:',
    `la fuente, abajo de los indicadores y como la piden los términos del INEGI: el crédito al INEGI y que los indicadores los calcula Varemo (${fuente})`,
  );
  dice(
    igual(sector?.abajo, ['Platicarlo']),
    `y su salida, abajo de la sección: “Platicarlo” (${sector?.abajo})`,
  );
  const aprendido = (await leeBloque('#contexto-aprendido'))?.filas ?? [];
  dice(
    aprendido.length === 4 &&
      aprendido[0]!.titulo === 'Inventario lento, obsoleto o con diferencias' &&
      aprendido[0]!.chip === 'En 3 de 3' &&
      aprendido[0]!.texto.includes('Rubro: 2000 · Inventarios'),
    `lo que se suele encontrar en el giro: el tipo, en cuántas empresas y su rubro (${JSON.stringify(aprendido[0])})`,
  );
  await revisa('El giro de la empresa');
  await foto('contexto-giro');
  await traer('#contexto-aprendido');
  await foto('contexto-aprendido');

  await pinta(SECTOR, suyo('sin_cifras'));
  const sinCifras = await leeBloque(SECTOR);
  const [faltan, deFaltan] = await cuenta();
  const nota = await texto('#contexto-sector-nota');
  dice(
    faltan === 'Faltan sus cifras' &&
      /\bwarn\b/.test(deFaltan) &&
      sinCifras?.filas.length === 5 &&
      sinCifras.filas.every(una => !una.chip && !/Qué (?:falta|esperar)/.test(una.texto)) &&
      nota?.includes('faltan las cifras de la empresa'),
    `sin las cifras de la empresa, sólo lo del giro y lo que falta arriba, en amarillo: lo que falta no es gris (${JSON.stringify([faltan, deFaltan, nota])})`,
  );
  await revisa('El giro de la empresa, sin las cifras de la empresa');
  await foto('contexto-sin-cifras');

  await pinta(SECTOR, suyo('sin_giro'));
  const sinGiro = await leeBloque(SECTOR);
  const [deGiro] = await cuenta();
  dice(
    deGiro === 'Sin giro' &&
      (await leeBloque('#contexto-aprendido')) === null &&
      sinGiro?.filas.length === 1 &&
      sinGiro.filas[0]!.texto.includes('constancia de situación fiscal') &&
      igual(sinGiro.filas[0]!.botones, ['Platicarlo']),
    `sin giro, lo dice y trae su salida (${JSON.stringify(sinGiro)})`,
  );
  const repetida = await texto('#contexto-sector-nota');
  const sinFuente = await texto('#contexto-sector-fuente');
  dice(
    repetida === null && sinFuente === null,
    `y no lo dice dos veces: la nota de arriba se esconde, y sin indicadores no hay fuente (${JSON.stringify([repetida, sinFuente])})`,
  );
  await revisa('El giro de la empresa, sin giro');
  await foto('contexto-sin-giro');

  const delFinal = { ...suyo(), cierre: ejemploCierre() };
  await pinta('#firmar-borradores', delFinal);
  const cambios = await js(() => {
    const todos = (de: Element, que: string) => [...de.querySelectorAll<HTMLElement>(que)];
    return todos(document.body, '#borradores-filas > .borradores-comparacion').map(una => ({
      de: ['.nombre-papel', '.chip'].map(que => una.querySelector(que)!.textContent),
      cambios: todos(una, '.borradores-cambio').map(uno =>
        ['.chip', 'strong'].map(que => uno.querySelector(que)!.textContent).join(' · '),
      ),
      cifras: todos(una, '.borradores-cambio').filter(uno =>
        /\$[\d,.]+ → \$[\d,.]+/.test(uno.textContent!),
      ).length,
      botones: todos(una, 'button').map(uno => uno.textContent),
      orillas: todos(una, '.borradores-cambio .chip')
        .filter(uno => uno.checkVisibility())
        .map(uno => Math.round(uno.getBoundingClientRect().right)),
    }));
  });
  dice(
    igual(
      cambios.map(({ de }) => de),
      [
        ['Las cifras', '4 cambios'],
        ['Las notas', '2 cambios'],
      ],
    ),
    `las cifras y las notas, con cuántos cambios (${JSON.stringify(cambios.map(({ de }) => de))})`,
  );
  dice(
    cambios[0]?.cambios[0] === 'Año anterior · Inmuebles, maquinaria y equipo' &&
      cambios[1]?.cambios[0] === 'Cambió · Nota 5. Inventarios',
    `lo del año anterior primero, y en las notas, la nota que cambió (${JSON.stringify(cambios.map(una => una.cambios))})`,
  );
  dice(
    cambios.every(({ cifras }) => cifras > 0),
    `con sus cifras, la de antes y la de ahora (${cambios.map(({ cifras }) => cifras)})`,
  );
  dice(
    (await texto('#borradores-comparar')) === 'Comparar dos borradores' &&
      cambios.every(({ botones }) => igual(botones, ['Platicarlo'])),
    `con “Comparar dos borradores” y “Platicarlo” (${JSON.stringify(cambios.map(({ botones }) => botones))})`,
  );
  dice(
    cambios.every(({ orillas }) => Math.max(...orillas) - Math.min(...orillas) <= 2),
    `cada cambio con su pastilla a la derecha, todas a la misma orilla (${JSON.stringify(cambios.map(({ orillas }) => orillas))})`,
  );
  await revisa('Antes de firmar, lo que cambió entre borradores');
  await foto('contexto-borradores');
  await clicEn('#borradores-comparar');
  const pide = [await js('borradoresFoto.length'), await texto('#borradores-mensaje')] as const;
  dice(
    pide[0] === 1 && pide[1]?.includes('el borrador de antes y luego el nuevo'),
    `“Comparar dos borradores” pide los dos y dice qué hace (${JSON.stringify(pide)})`,
  );

  await traer('#firmar-cierre');
  await conVoces(js, VOCES);
  const callado = await delSocio(js);
  dice(
    igual(callado.botones, ['Escucharlo', 'En Word', 'Platicarlo']),
    `el resumen del socio trae “Escucharlo” (${callado.botones})`,
  );
  await clicEn(ESCUCHAR);
  await hasta(`document.querySelector('${ESCUCHAR}').textContent === 'Detener'`, 5000);
  const leyendo = await delSocio(js);
  dice(
    leyendo.botones[0] === 'Detener' &&
      leyendo.mensaje.includes('el texto no sale de aquí') &&
      leyendo.dichos.length >= 3 &&
      leyendo.dichos.every(({ voz, local }) => voz === 'Voz de México' && local) &&
      leyendo.dichos
        .map(una => una.texto)
        .join(' ')
        .startsWith('Resumen para el socio. Comercializadora Añil, S.A. de C.V.'),
    `“Escucharlo” lo dice con la voz de México de la compu, por oraciones, y el botón dice “Detener” (${JSON.stringify({ ...leyendo, dichos: leyendo.dichos.length, primera: leyendo.dichos[0] })})`,
  );
  await traer('[data-doc="socio"]', 'center');
  await revisa('Antes de firmar, el resumen del socio mientras se escucha');
  await foto('contexto-escuchar');
  await clicEn(ESCUCHAR);
  const detenido = await delSocio(js);
  dice(
    detenido.botones[0] === 'Escucharlo' && detenido.calladas >= 1 && !detenido.mensaje,
    `“Detener” lo calla y regresa a “Escucharlo” (${JSON.stringify([detenido.botones, detenido.calladas, detenido.mensaje])})`,
  );
  await conVoces(js, SIN_ESPANOL);
  await clicEn(ESCUCHAR);
  await hasta(`document.querySelector('[data-doc="socio"] .cierre-mensaje').textContent`, 5000);
  const sinVoz = await delSocio(js);
  dice(
    sinVoz.dichos.length === 0 &&
      sinVoz.mensaje.includes('no tiene una voz en español') &&
      sinVoz.botones[0] === 'Escucharlo',
    `sin una voz de la compu en español, no usa la de internet: lo dice, con dónde se agrega (${JSON.stringify([sinVoz.mensaje, sinVoz.dichos.length])})`,
  );
  await revisa('Antes de firmar, el resumen del socio sin voz en español');
  await foto('contexto-sin-voz');

  await pintaCopia(SECTOR, suyo());
  const copia = [await leeBloque(SECTOR), await leeBloque('#contexto-aprendido')];
  dice(
    copia[0]?.filas.length === 5 &&
      copia.every(una => una?.abajo.length === 0 && una.filas.every(uno => !uno.botones.length)),
    `en la copia del socio, para ver y sin “Platicarlo” (${copia[0]?.filas.length})`,
  );
});
