// «Lo que proponen las pólizas»: dónde se juntan las de puntaje alto, y lo que una persona decide de cada propuesta.

import { crearBloques, igual } from '../../../photo/bloques.ts';
import { escribir } from '../../../photo/escena.ts';
import { recorrido } from '../../../photo/marco.ts';
import { ejemplo, ejemploPuntaje, QUIEN } from './comun/ejemplo.ts';
import { indiciosDecididos } from './principal/ejemplo.ts';

const BLOQUE = '#riesgos-indicios';
const SUYO = { evidencia: ejemploPuntaje() };
/** Llegó una póliza más de la segunda propuesta. */
function conUnaMas() {
  const evidencia = ejemploPuntaje();
  evidencia.riesgos.indicios.indicios[1]!.polizas++;
  return { evidencia };
}
const [CORTE, EXISTENCIA, INTEGRIDAD] = ['4101|corte', '1201|existencia', '2101|integridad'].map(
  clave => `#indicios-filas > [data-clave="${clave}"]`,
) as [string, string, string];
const PREGUNTA = '.indicio-pregunta';
const PORQUE = 'Son las ventas de diciembre ya probadas en el corte';
const POR_DECIDIR = ['Llevar a la matriz', 'Descartar', 'Platicarlo'];

export const puntaje = recorrido({ nombre: 'puntaje' }, async marco => {
  const { clicEn, dice, foto, hasta, js, lee, revisa } = marco;
  const { leeBloque, pinta, pintaCopia, traer } = crearBloques(marco);
  const leer = async () => ({ ...(await leeBloque(BLOQUE)) });
  /** La pregunta abierta: lo que dice, sus botones, su color y si cabe en su renglón. */
  const laPregunta = async () => {
    const visto = await lee(PREGUNTA);
    const como = await js(cual => {
      const suya = document.querySelector(cual);
      if (!suya) return null;
      const fila = suya.closest('.fila-lista')!.getBoundingClientRect();
      return {
        azul: suya.classList.contains('cambia'),
        cabe: suya.getBoundingClientRect().right <= fila.right + 1,
        falta: suya.querySelector('.mensaje-campo')?.textContent ?? '',
        clave: (suya as HTMLElement).dataset.clave,
        escrito: suya.querySelector('textarea')?.value,
      };
    }, PREGUNTA);
    return visto && como && { texto: visto.texto, botones: visto.botones, ...como };
  };
  const mandar = () => clicEn(`${PREGUNTA} :is(.boton-acento, .peligro)`);
  const conNombre = async () => {
    if ((await lee(`${PREGUNTA} input`))?.seVe) await escribir(js, `${PREGUNTA} input`, QUIEN);
    await mandar();
    await hasta(`!document.querySelector('${PREGUNTA}')`, 5000);
  };
  const mensaje = async () => (await lee('#riesgos-mensaje'))?.texto;
  indiciosDecididos.length = 0;

  await pinta(BLOQUE, SUYO);
  const visto = await leer();
  const filas = visto.filas ?? [];
  dice(
    visto.titulo === 'Lo que proponen las pólizas' &&
      filas.length === 3 &&
      filas.every(({ chip, tono }) => chip === 'Por decidir' && tono === 'espera') &&
      visto.verMas === 'Ver 2 más',
    `dentro de “Los riesgos y lo que les respondió”: las tres primeras, por decidir y en amarillo, y “Ver 2 más” (${JSON.stringify([filas.map(({ chip }) => chip), visto.verMas])})`,
  );
  dice(
    filas[0]?.titulo === '4101 Ventas nacionales · corte' &&
      [
        'Por qué: 4 pólizas de puntaje alto (hasta 65 de 100) que mueven $386,000.00. Sus señales: ajuste de los últimos días, cierre y sin descripción.',
        'La que más suma: Diario 14 (dic 2026), con 65 de 100 (ajuste de los últimos días 25, sin descripción 15, cierre 10, importe redondo 10 y fin de semana 5).',
        'tú decides si va a la matriz de riesgos',
      ].every(frase => filas[0]!.texto.includes(frase)),
    `cada cuenta y aseveración con su porqué y las pólizas que más suman, con lo que vale cada señal (${filas[0]?.texto.slice(0, 240)})`,
  );
  dice(
    filas[2]?.texto.includes(
      'Ya lo nombra: “Integridad de los pasivos con proveedores” (concluido).',
    ) && filas[2].texto.includes('decide si basta o si va aparte'),
    `si un riesgo de la matriz ya nombra esa cuenta, lo dice, con cómo va (${filas[2]?.texto.slice(-200)})`,
  );
  dice(
    filas.every(({ botones }) => igual(botones, POR_DECIDIR)) &&
      /^9 de las 1,240 pólizas del año tienen puntaje alto \(40 de 100 o más\)\. .*3 esperan que decidas\.$/.test(
        visto.nota ?? '',
      ),
    `lo que espera decisión trae “Llevar a la matriz”, “Descartar” y “Platicarlo”; la nota dice cuántas esperan (${visto.nota})`,
  );
  const elusion = (await lee('#riesgos-filas [data-id="RN2"]'))?.texto;
  dice(
    elusion?.includes(
      'Lo que señalan las pólizas: 9 de las 1,240 pólizas del año tienen puntaje alto; se juntan en 4101 Ventas nacionales (corte) y 1201 Clientes (existencia).',
    ) && elusion.includes('Sin respuesta'),
    `la elusión de controles gana su renglón con lo que señalan las pólizas, sin cambiar su estado (${elusion?.slice(-170)})`,
  );
  const comoFunciona = await js(
    cual => document.querySelector(`${cual} > .como-funciona`)!.textContent!,
    BLOQUE,
  );
  dice(
    [
      'De 40 en adelante es puntaje alto',
      'tú decides si va a la matriz',
      'nada de lo que ya se concluyó cambia',
    ].every(frase => comoFunciona.includes(frase)),
    'su “¿Cómo funciona?” dice cómo se calcula, qué es alto y que la persona decide',
  );
  await revisa('Antes de firmar, lo que proponen las pólizas');
  await foto('puntaje-propuestas');

  await clicEn('#ver-mas-indicios');
  const todas = await leer();
  const decididas = (todas.filas ?? []).slice(3);
  dice(
    igual(
      decididas.map(({ chip, tono, botones }) => [chip, tono, botones]),
      [
        ['En la matriz', 'listo', ['Platicarlo']],
        ['Descartado', '', ['Platicarlo']],
      ],
    ) && todas.verMas === 'Ver menos',
    `con “Ver 2 más”, la que ya está en la matriz en verde y la descartada, sólo con “Platicarlo”, y “Ver menos” (${JSON.stringify(todas.filas?.map(({ chip, botones }) => [chip, botones]))})`,
  );
  dice(
    decididas[0]?.texto.includes(`En la matriz: lo llevó ${QUIEN}`) &&
      decididas[1]?.texto.includes(
        `Se descartó: Es el aumento de capital del acta de marzo, ya revisado en su papel (${QUIEN}).`,
      ),
    'lo decidido dice quién y, lo descartado, su porqué',
  );
  await traer('#indicios-filas > :nth-child(4)');
  await revisa('Antes de firmar, lo que proponen las pólizas, todas');
  await foto('puntaje-todas');

  await clicEn(`${CORTE} .boton-acento`);
  const lleva = await laPregunta();
  dice(
    lleva?.azul &&
      lleva.cabe &&
      lleva.texto.includes('¿Llevarlo a la matriz de riesgos?') &&
      lleva.texto.includes(
        '“Pólizas de puntaje alto en 4101 Ventas nacionales: posible incorrección en su corte”',
      ) &&
      igual(
        lleva.botones.map(([texto]) => texto),
        ['Cancelar', 'Llevar a la matriz'],
      ) &&
      indiciosDecididos.length === 0,
    `“Llevar a la matriz” pregunta antes, en azul bajito y en su renglón, con el riesgo que queda (${lleva?.texto.slice(0, 200)})`,
  );
  await traer(CORTE);
  await revisa('Antes de firmar, llevar una propuesta a la matriz');
  await foto('puntaje-a-la-matriz');
  await conNombre();
  dice(
    indiciosDecididos.length === 1 &&
      indiciosDecididos[0]!.clave === '4101|corte' &&
      indiciosDecididos[0]!.accion === 'matriz' &&
      (await mensaje()) === 'Ya está en la matriz de riesgos.',
    `al contestar, la manda con su cuenta y su aseveración, y la pregunta se cierra (${JSON.stringify(indiciosDecididos)})`,
  );
  await clicEn(`${INTEGRIDAD} .peligro`);
  await clicEn(`${PREGUNTA} .boton-texto`);
  const cancelada = (await leer()).filas?.[2]?.botones;
  dice(
    (await lee(PREGUNTA)) === null &&
      igual(cancelada, POR_DECIDIR) &&
      indiciosDecididos.length === 1,
    `“Cancelar” cierra la pregunta sin guardar nada y regresan sus botones (${cancelada})`,
  );

  await clicEn(`${EXISTENCIA} .peligro`);
  await mandar();
  const descarta = await laPregunta();
  dice(
    descarta?.falta.includes('Escribe por qué no va a la matriz') &&
      !descarta.azul &&
      igual(descarta.botones.at(-1), ['Descartar', 'quita']) &&
      indiciosDecididos.length === 1,
    `“Descartar” pregunta en rojo bajito y, sin su porqué, no se guarda: lo dice (${JSON.stringify(descarta)})`,
  );
  const mientras = (await leer()).filas?.[1]?.botones;
  dice(
    igual(mientras, ['Platicarlo']),
    `con la pregunta abierta, el renglón no repite sus dos botones: sólo “Platicarlo” (${mientras})`,
  );
  await escribir(js, `${PREGUNTA} textarea`, PORQUE);
  await pinta(BLOQUE, conUnaMas());
  const sigue = await laPregunta();
  dice(
    sigue?.clave === '1201|existencia' && sigue.escrito === PORQUE,
    `si la pantalla se pone al día mientras se escribe, la pregunta sigue abierta con lo escrito (${JSON.stringify([sigue?.clave, sigue?.escrito])})`,
  );
  const cajas = await js(
    cual =>
      [...document.querySelectorAll(`${cual} :is(textarea, input)`)]
        .filter(uno => uno.checkVisibility())
        .map(uno => {
          const { fontFamily, borderTopLeftRadius, borderTopWidth } = getComputedStyle(uno);
          return [fontFamily, Number.parseFloat(borderTopLeftRadius), borderTopWidth] as const;
        }),
    PREGUNTA,
  );
  dice(
    cajas.length > 0 &&
      cajas.every(
        ([letra, radio, orilla]) =>
          !/mono|courier/i.test(letra) && radio >= 10 && Number.parseFloat(orilla) === 0,
      ),
    `su caja para escribir, como las de la app: redondeada, sin el borde del navegador (${JSON.stringify(cajas)})`,
  );
  await traer(EXISTENCIA);
  await revisa('Antes de firmar, descartar una propuesta con su porqué');
  await foto('puntaje-descartar');
  await conNombre();
  const ultima = indiciosDecididos[1];
  dice(
    indiciosDecididos.length === 2 &&
      ultima?.accion === 'descartar' &&
      ultima.porque === PORQUE &&
      (await mensaje()) === 'Descartada, con tu porqué.',
    `con su porqué, se descarta (${JSON.stringify(ultima)})`,
  );

  await pinta('#firmar-riesgos', { evidencia: ejemplo() });
  const sinPuntaje = (await lee('#riesgos-filas'))?.texto ?? '';
  dice(
    (await leeBloque(BLOQUE)) === null && !sinPuntaje.includes('Lo que señalan las pólizas'),
    'sin puntaje de las pólizas, no sale el bloque ni el renglón',
  );

  await pintaCopia(BLOQUE, SUYO);
  const copia = (await leer()).filas?.map(({ botones }) => botones);
  dice(
    igual(copia, [[], [], []]),
    `en la copia del socio, sólo para ver (${JSON.stringify(copia)})`,
  );
  await revisa('Antes de firmar, lo que proponen las pólizas en la copia del socio');
  await foto('puntaje-en-la-copia');
});
