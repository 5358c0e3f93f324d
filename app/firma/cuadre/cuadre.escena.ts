// El cuadre final de los estados: lo que no cuadra, lo que no se pudo revisar, sin cuadrar todavía y cuando todo cuadra.

import { crearBloques, igual } from '../../../photo/bloques.ts';
import { recorrido } from '../../../photo/marco.ts';
import { conFrases, frasesDelSocio } from '../../../photo/parte_firmar.ts';
import { ejemplo, SOCIO_EJEMPLO } from './comun/ejemplo.ts';
import type { CuadreFinal } from './comun/registro.ts';

const BLOQUE = '#firmar-cuadre';
const CON_DIFERENCIAS = ejemplo();
const conMayuscula = (frase: string) => frase[0]!.toUpperCase() + frase.slice(1);
const DEL_SOCIO = conFrases({ impide: [CON_DIFERENCIAS.impide!], mas: [SOCIO_EJEMPLO] });
const SIN_NOTAS: CuadreFinal = {
  ...CON_DIFERENCIAS,
  impide: null,
  archivos: { estados: CON_DIFERENCIAS.archivos!.estados },
  diferencias: CON_DIFERENCIAS.diferencias!.filter(({ tipo }) =>
    ['papel', 'sin_papel'].includes(tipo),
  ),
  partes: { papeles: CON_DIFERENCIAS.partes!.papeles, sumas: CON_DIFERENCIAS.partes!.sumas },
};
const DESPUES =
  'Después del cuadre se aprobó 1 papel: sus cifras pudieron cambiar, cuádralo otra vez antes de firmar.';

export const cuadre = recorrido({ nombre: 'cuadre' }, async marco => {
  const { clicEn, dice, foto, js, lee, revisa } = marco;
  const { leeBloque, pinta, pintaCopia, traer } = crearBloques(marco);

  /** El bloque, con lo que sólo él trae. */
  const leer = async () => {
    const bloque = await leeBloque(BLOQUE);
    const suyo = await js(() => {
      const seVen = (que: string) =>
        [...document.querySelectorAll(que)]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
      const [cuadra, cierre] = ['#firmar-cuadre', '#firmar-cierre'].map(cual =>
        document.querySelector(cual),
      );
      const sigue = cuadra!.compareDocumentPosition(cierre!) & Node.DOCUMENT_POSITION_FOLLOWING;
      return {
        cuando: seVen('#cuadre-cuando')[0] ?? null,
        archivos: [...document.querySelectorAll('#cuadre-archivos > .archivo-finder')]
          .filter(uno => uno.checkVisibility())
          .map(uno =>
            ['.nombre-carpeta', '.lugar-carpeta']
              .map(que => uno.querySelector(que)!.textContent)
              .join(' · '),
          ),
        falto: seVen('#cuadre-falto > *'),
        boton: seVen('#cuadre-cuadrar')[0] ?? null,
        antesDelCierre: sigue !== 0,
      };
    });
    return { filas: [], ...bloque, ...suyo };
  };

  await pinta(BLOQUE, { cuadre_final: CON_DIFERENCIAS }, DEL_SOCIO);
  const plegado = await leer();
  dice(
    plegado.titulo === 'El cuadre final de los estados' &&
      plegado.antesDelCierre &&
      plegado.filas.length === 5 &&
      plegado.verMas === 'Ver 4 más',
    `antes de «Los documentos del cierre»; de seis renglones en adelante, “Ver N más” (${JSON.stringify([plegado.filas.length, plegado.verMas])})`,
  );
  await revisa('Antes de firmar, el cuadre final de los estados');
  await foto('cuadre-diferencias');
  await clicEn('#ver-mas-cuadre');
  const visto = await leer();
  const chips = visto.filas.map(({ chip }) => chip);
  dice(
    igual(chips, [
      'No cuadra',
      'La suma no cuadra',
      'No cuadra con su papel',
      'No cuadra con su nota',
      'No cuadra con su nota',
      'No coincide con lo dictaminado',
      '1 renglón',
      '1 renglón',
      '1 renglón',
    ]),
    `abierta, cada cosa con su pastilla, en su orden (${JSON.stringify(chips)})`,
  );
  const tonos = visto.filas.map(({ titulo, tono }) => [titulo, tono]);
  dice(
    tonos.slice(0, 6).every(([, tono]) => tono === 'rojo') &&
      igual(tonos.slice(6, 8), [
        ['No estaban en lo dictaminado', 'espera'],
        ['Sin papel que los soporte', 'espera'],
      ]),
    `lo que no cuadra en rojo; lo que no estaba en lo dictaminado y lo que no tiene papel, en amarillo y cada clase en un renglón (${JSON.stringify(tonos)})`,
  );
  const conSuPapel = visto.filas.find(({ tipo }) => tipo === 'papel');
  dice(
    conSuPapel?.tema === '1500 · Antigüedad de clientes' &&
      igual(conSuPapel.etiquetas, ['En el estado:', 'En su papel:', 'Diferencia:']) &&
      /\$3,350,000\.00.*\$3,400,000\.00.*-\$50,000\.00/.test(conSuPapel.texto),
    `el renglón contra su papel, con su papel y su cifra (${conSuPapel?.texto})`,
  );
  dice(
    visto.filas.every(({ botones }) => igual(botones, ['Platicarlo'])),
    `cada cosa con “Platicarlo”, también lo que se coteja a mano (${JSON.stringify(visto.filas.map(({ botones }) => botones))})`,
  );
  dice(
    igual(visto.archivos, [
      'Estados financieros 2026 final.xlsx · El borrador final',
      'Notas 2026.docx · Sus notas',
      'Estados financieros dictaminados 2025.pdf · Lo dictaminado de 2025',
    ]) && visto.cuando === 'Se cuadró el 8 de noviembre de 2026, con:',
    `los archivos por su nombre y cuándo se cuadró (${JSON.stringify([visto.archivos, visto.cuando])})`,
  );
  dice(
    /6 cifras no cuadran, 1 renglón no tiene papel y 1 renglón del año anterior no estaba en lo dictaminado\..*el informe no se fecha/.test(
      visto.nota ?? '',
    ) &&
      visto.boton === 'Cuadrar otra vez' &&
      visto.falto.length === 0,
    `arriba, cuántas y que el balance no deja fechar; abajo, “Cuadrar otra vez” (${visto.nota})`,
  );
  const delSocio = await frasesDelSocio(js);
  dice(
    delSocio.includes(`${conMayuscula(CON_DIFERENCIAS.impide!)}: no se fecha antes.`) &&
      delSocio.includes(`${conMayuscula(SOCIO_EJEMPLO)}.`),
    `y en la lista de lo que el socio ve antes de fechar: el balance no deja fechar, lo demás informa (${JSON.stringify(delSocio.slice(0, 3))})`,
  );
  const aMano = visto.filas.find(({ tipo }) => tipo === 'a_mano');
  dice(
    aMano?.chip === '1 renglón' &&
      aMano.texto.includes('Ventas netas: $12,000,000.00 (8000 · Analítico de ingresos)'),
    `lo que se coteja a mano, en su renglón (${aMano?.texto})`,
  );
  await revisa('Antes de firmar, el cuadre final de los estados, abierto');
  await traer(`${BLOQUE} [data-tipo="a_mano"]`, 'end');
  await foto('cuadre-abierto');
  await traer('#cuadre-botones', 'end');
  await foto('cuadre-archivos');

  await pinta(BLOQUE, { cuadre_final: SIN_NOTAS });
  const { falto } = await leer();
  dice(
    falto.length === 2 &&
      falto[0]!.includes('Sin sus notas') &&
      falto[1]!.includes('Sin lo dictaminado de 2025'),
    `lo que no se pudo revisar, dicho (${JSON.stringify(falto)})`,
  );
  await revisa('Antes de firmar, el cuadre sin notas ni lo dictaminado');
  await foto('cuadre-sin-notas');

  await pinta(BLOQUE, { cuadre_final: ejemplo('sin_cuadrar') });
  const sinCuadrar = await leer();
  dice(
    igual(
      sinCuadrar.filas.map(({ chip, tono }) => [chip, tono]),
      [['Sin cuadrar', 'espera']],
    ) &&
      sinCuadrar.boton === 'Cuadrar el borrador final' &&
      sinCuadrar.archivos.length === 0 &&
      sinCuadrar.cuando === null,
    `sin cuadrar: lo dice, con su botón (${JSON.stringify([sinCuadrar.filas[0], sinCuadrar.boton])})`,
  );
  await revisa('Antes de firmar, el cuadre sin cuadrar todavía');
  await foto('cuadre-sin-cuadrar');

  await pinta(BLOQUE, { cuadre_final: ejemplo('cuadra') });
  const cuadra = await leer();
  dice(
    igual(
      cuadra.filas.map(({ chip, tono }) => [chip, tono]),
      [['Cuadra', 'listo']],
    ) && !cuadra.filas[0]!.texto.includes(cuadra.nota!.slice(0, 40)),
    `todo cuadra, en verde, y lo que dice va una sola vez, en su tarjeta (${JSON.stringify([cuadra.nota, cuadra.filas])})`,
  );
  await revisa('Antes de firmar, el cuadre que cuadra');
  await foto('cuadre-cuadra');

  await pinta(BLOQUE, {
    cuadre_final: { ...ejemplo('cuadra'), despues: 1, unidad: 'miles de pesos' },
  });
  const cuadraba = await leer();
  dice(
    igual(
      cuadraba.filas.map(({ chip, tono }) => [chip, tono]),
      [['Cuadraba', 'espera']],
    ) &&
      cuadraba.falto[0] === DESPUES &&
      cuadraba.cuando ===
        'Se cuadró el 8 de noviembre de 2026 (cifras en miles de pesos, como el borrador), con:',
    `con un papel aprobado después: “Cuadraba”, en amarillo, y qué hacer (${JSON.stringify([cuadraba.filas[0]?.chip, cuadraba.falto, cuadraba.cuando])})`,
  );
  await revisa('Antes de firmar, el cuadre de antes de aprobar otro papel');
  await foto('cuadre-cuadraba');
  await clicEn('#cuadre-cuadrar');
  const pide = { pedidos: await js('cuadreFoto.length'), ...(await lee('#cuadre-mensaje')) };
  dice(
    pide.pedidos === 1 && /Eliges el borrador final.*se cuadran en tu compu/.test(pide.texto ?? ''),
    `“Cuadrar otra vez” pide los archivos y dice qué hace (${JSON.stringify(pide)})`,
  );

  await pintaCopia(BLOQUE, { cuadre_final: CON_DIFERENCIAS });
  const copia = await leer();
  dice(
    copia.filas.length >= 5 &&
      copia.filas.every(({ botones }) => botones.length === 0) &&
      copia.boton === null,
    `en la copia del socio, sólo para ver (${JSON.stringify([copia.filas.map(({ botones }) => botones), copia.boton])})`,
  );
  await revisa('Antes de firmar, el cuadre en la copia del socio');
  await foto('cuadre-en-la-copia');
});
