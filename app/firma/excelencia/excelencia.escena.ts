// Lo que alguien de fuera entendió de cada papel, lo que se buscó en contra y lo que se supuso: también en la copia de una
// auditoría, donde sólo se lee y no se dice lo que gasta.

import { crearBloques, igual } from '../../../photo/bloques.ts';
import { recorrido } from '../../../photo/marco.ts';
import { vistaTablero } from '../../fila/tablero/comun/vista.ts';
import { ejemplo } from './comun/ejemplo.ts';

const SUYA = { excelencia: ejemplo() };
/** Sin nada medido, lo que gasta sale de la referencia. */
const GASTO = { tablero: vistaTablero({ papeles: [] }, null, null) };
const ESPERA = '#lector-filas [data-tipo="espera"] .boton-acento';

export const excelencia = recorrido({ nombre: 'excelencia' }, async marco => {
  const { clicEn, dice, foto, js, lee, revisa } = marco;
  const { leeBloque, pinta, pintaCopia, traer } = crearBloques(marco);

  await pinta('#firmar-lector', SUYA, GASTO);
  const lector = await leeBloque('#firmar-lector');
  const leidas = lector?.filas ?? [];
  const chips = leidas.map(({ chip }) => chip);
  dice(
    lector?.titulo === 'Lo que entendió alguien de fuera' &&
      igual(chips, ['Se entiende', 'Regresó', 'Espera su lectura', 'Espera su lectura']),
    `en “Antes de firmar”, después de los documentos del cierre: lo que se entiende, lo que regresó y lo que espera (${JSON.stringify(chips)})`,
  );
  dice(
    /Qué se hizo:.*Qué salió:.*Qué se concluyó:/.test(leidas[0]?.texto ?? '') &&
      /Le faltó: La conclusión.*se vuelve a leer/.test(leidas[1]?.texto ?? ''),
    `lo que entendió, en sus tres partes; y lo que le faltó, con que se vuelve a leer ya corregido (${leidas[1]?.texto.slice(0, 160)})`,
  );
  dice(
    igual(leidas[2]?.botones, ['Que lo lea', 'Platicarlo']) &&
      igual(leidas[0]?.botones, ['Platicarlo']) &&
      leidas[2]!.texto.includes('Cubre un riesgo significativo') &&
      leidas[3]!.texto.includes('Lo pidió Laura Campos'),
    `lo que espera dice por qué y trae “Que lo lea”; lo leído, “Platicarlo” (${JSON.stringify(leidas.map(({ botones }) => botones))})`,
  );
  dice(
    /sin abrir sus fuentes.*Cada lectura gasta unos [\d.]+ % de tu semana, aproximado\./.test(
      lector?.nota ?? '',
    ),
    `y dice cuánto gasta cada lectura (${lector?.nota})`,
  );
  await revisa('Antes de firmar, lo que entendió alguien de fuera');
  await foto('excelencia-lector');
  await clicEn(ESPERA);
  const pregunta = await lee('#lector-filas .pregunta-quita');
  dice(
    [
      'Que lo lea alguien de fuera',
      'sin abrir sus fuentes',
      'Gasta:',
      'de tu semana, aproximado.',
    ].every(frase => pregunta?.texto.includes(frase)) &&
      igual(
        pregunta!.botones.map(([texto]) => texto),
        ['Cancelar', 'Que lo lea'],
      ),
    `“Que lo lea” pregunta antes, con lo que gasta y su “Cancelar” (${pregunta?.texto.slice(0, 220)})`,
  );
  await revisa('Antes de firmar, la pregunta de “Que lo lea”');
  await foto('excelencia-lector-pregunta');
  await clicEn('#lector-filas .pregunta-quita .boton-texto');

  await traer('#firmar-abogado');
  const abogado = await leeBloque('#firmar-abogado');
  const buscadas = abogado?.filas ?? [];
  const pesos = buscadas.map(({ chip }) => chip);
  dice(
    abogado?.titulo === 'Lo que se buscó en contra' &&
      igual(pesos, ['Cambiaría la conclusión', 'Ya se explica', 'Nada en contra', 'Falta buscar']),
    `lo que se buscó en contra, con su peso (${JSON.stringify(pesos)})`,
  );
  dice(
    buscadas[0]?.fuente === 'Notas de crédito enero' &&
      buscadas[0].texto.includes('La fuente: hoja “Enero”, renglones 4 a 6') &&
      /La conclusión:.*Lo que se encontró:/.test(buscadas[0].texto) &&
      buscadas[0].texto.includes('Falta su seguimiento'),
    `cada hallazgo con su fuente, como un archivo (su nombre y dónde), y lo que le falta (${buscadas[0]?.texto.slice(0, 200)})`,
  );
  dice(
    igual(buscadas[3]?.botones, ['Buscar en contra', 'Platicarlo']) &&
      buscadas[3]!.texto.includes('Su rubro es de un área de juicio'),
    `lo que falta buscar trae “Buscar en contra” (${JSON.stringify(buscadas.map(({ botones }) => botones))})`,
  );
  const fuente = await js(() => {
    const suya = document.querySelector('#abogado-filas .fuente-citada')!;
    const nombre = suya.querySelector('.nombre-carpeta')!;
    const [icono, dicho] = [suya.querySelector('svg')!, nombre].map(uno =>
      uno.getBoundingClientRect(),
    );
    const letra = (uno: Element) => Number.parseFloat(getComputedStyle(uno).fontSize);
    return {
      izquierda: icono!.right <= dicho!.left,
      centrados: Math.abs(icono!.top + icono!.height / 2 - dicho!.top - dicho!.height / 2),
      letra: letra(nombre),
      renglon: letra(suya.closest('.textos')!.querySelector('.excelencia-renglon')!),
    };
  });
  dice(
    fuente.izquierda && fuente.centrados < 14 && fuente.letra <= fuente.renglon,
    `la fuente, con su ícono a la izquierda de su nombre y su nombre no más grande que el texto (${JSON.stringify(fuente)})`,
  );
  await revisa('Antes de firmar, lo que se buscó en contra');
  await foto('excelencia-abogado');

  await traer('#firmar-supuestos');
  const supuestos = await leeBloque('#firmar-supuestos');
  const supuso = supuestos?.filas ?? [];
  const estados = supuso.map(({ chip }) => chip);
  dice(
    supuestos?.titulo === 'Lo que se supuso sin evidencia' &&
      igual(estados, ['Sin confirmar', 'Sin confirmar', 'Sin confirmar', 'Confirmado']) &&
      /^Inventarios - Valuación.*Supuse que el costo promedio.*Lo confirmaría: La política contable/.test(
        supuso[0]!.texto,
      ) &&
      supuso[1]!.texto.includes('Lo confirmaría: Falta decirlo'),
    `los supuestos, con su papel y lo que los confirmaría (${JSON.stringify(estados)})`,
  );
  dice(
    igual(supuso[0]?.botones, ['Buscar con qué confirmarlo', 'Platicarlo']) &&
      igual(supuso[3]?.botones, ['Platicarlo']) &&
      igual(supuestos?.abajo, ['Copiar', 'En Word']) &&
      supuestos!.nota.includes('3 supuestos siguen sin confirmar'),
    `cada uno con su salida, y la lista para el socio con “Copiar” y “En Word” (${JSON.stringify([supuso.map(({ botones }) => botones), supuestos?.abajo])})`,
  );
  await clicEn('#supuestos-copiar');
  const copiado = await js(() => ({
    copias: window.copiasSupuestos,
    mensaje: document.querySelector('#supuestos-mensaje')!.textContent,
  }));
  dice(
    copiado.copias.length === 1 &&
      copiado.copias[0]!.texto.startsWith('Lo que se supuso sin evidencia') &&
      copiado.mensaje === 'Copiado.',
    `“Copiar” copia la lista para el socio (${JSON.stringify(copiado.mensaje)})`,
  );
  await traer('#firmar-supuestos');
  await revisa('Antes de firmar, lo que se supuso sin evidencia');
  await foto('excelencia-supuestos');

  await pintaCopia('#firmar-abogado', SUYA, GASTO);
  const copia = [];
  for (const cual of ['lector', 'abogado', 'supuestos'])
    copia.push(await leeBloque(`#firmar-${cual}`));
  const abajo = copia[2]?.abajo;
  dice(
    copia.every(una => una?.filas.every(({ botones }) => botones.length === 0)) &&
      igual(abajo, ['Copiar', 'En Word']),
    `en la copia del socio, sólo para ver, con “Copiar” y “En Word” en los supuestos (${JSON.stringify(abajo)})`,
  );
  const notas = copia.slice(0, 2).map(una => una?.nota);
  dice(
    notas.every(nota => nota && !nota.includes('de tu semana')),
    `y sin lo que gasta, que no le toca a quien sólo ve la copia (${notas.join(' | ')})`,
  );
  await revisa('Antes de firmar, lo que se revisó desde fuera, en la copia del socio');
  await foto('excelencia-en-la-copia');
});
