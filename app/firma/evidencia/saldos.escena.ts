// Lo que quien firma sabe antes de fechar el informe y sale de un papel de toda la auditoría: los saldos iniciales de la
// primera, y las estimaciones contables, que además están en la matriz de riesgos.

import { recorrido } from '../../../photo/marco.ts';
import { conFrases, frasesDelSocio } from '../../../photo/parte_firmar.ts';
import { sinParentesis } from '../../cimientos/texto/comun/citas.ts';
import { conMayuscula } from '../../cimientos/texto/comun/fecha.ts';
import { ejemplo as deLaEvidencia } from './comun/ejemplo.ts';
import { verEvidencia } from './comun/ver.ts';

const POR_CONFIRMAR =
  'puede ser la primera auditoría de la empresa: al darla de alta no se dio el legajo de 2025. Falta que se diga quién auditó 2025; si fue otro despacho o nadie, lleva su papel de saldos iniciales, y sin su conclusión no se fecha (NIA 510, párrafos 4 y 6)';
const SIN_PAPEL =
  'es la primera auditoría de la empresa (2025 lo auditó otro despacho, Auditores Supuestos, S.C.) y falta que entre su papel de saldos iniciales, con la evidencia de que no traen incorrecciones materiales y de que las políticas son las mismas (NIA 510, párrafos 6 y 8)';
const CONCLUIDOS =
  'los saldos iniciales (primera auditoría; 2025 no se auditó): sin evidencia suficiente, la opinión va con salvedades; si la ley lo permite, sólo sobre resultados y flujos (NIA 510, párrafo 10 y A8). El informe dirá que las cifras de 2025 no están auditadas (NIA 710, párrafo 14). Su papel lo aprobó Laura Campos';

const ESTIMACIONES =
  'de las estimaciones contables, 3 tienen incorrecciones que juntas suben la utilidad $150,000, más que la materialidad de ejecución; 1 no revela bien su incertidumbre; y hay 6 indicios de posible sesgo de la dirección: lo que implica y si es material lo decide el socio (NIA 540 (Revisada), párrafos 32 y 35, y NIA 450)';
const SIN_APROBAR =
  'las estimaciones contables todavía no quedan vistas en todas juntas: su papel, “Estimaciones contables”, no lo ha aprobado una persona';

const informa = (frase: string) => sinParentesis(`${conMayuscula(frase)}.`);
const impide = (frase: string) => `${conMayuscula(frase)}: no se fecha antes.`;

/** Los riesgos de dos estimaciones, entre los demás. */
function conEstimaciones() {
  const suya = deLaEvidencia();
  const { riesgos, cuantos } = suya.riesgos;
  const deUna = (id: string, riesgo: string, estado: string, factores: string, mas: object) => ({
    ...riesgos[0]!,
    id,
    riesgo,
    estado,
    afirmacion: 'valuación',
    origen: 'estimaciones',
    donde: `Las estimaciones contables, con ${factores}`,
    ...mas,
  });
  const impuestos = deUna(
    ...([
      'RSe1b2c3',
      'La valuación de impuestos a la utilidad diferidos',
      'sin_respuesta',
    ] as const),
    ...(['incertidumbre alta, complejidad media y subjetividad alta', {}] as const),
  );
  const incobrables = deUna(
    ...(['RSa4b5c6', 'La valuación de cuentas incobrables', 'sin_conclusion'] as const),
    'incertidumbre media, complejidad baja y subjetividad alta',
    {
      respuesta: [
        {
          rubro: '1500',
          papel: 'Antigüedad de saldos de clientes',
          estado: 'revisado',
          aprobado: true,
          evidencia: 'fuerte',
        },
      ],
    },
  );
  riesgos.splice(1, 0, impuestos);
  riesgos.splice(3, 0, incobrables);
  cuantos.sin_respuesta += 1;
  cuantos.sin_conclusion += 1;
  return { evidencia: verEvidencia({ evidencia: suya }) };
}

export const saldos = recorrido({ nombre: 'saldos' }, async marco => {
  const { js, dice, crearDice, panel, clicEn, parte, revisa, foto } = marco;
  const traer = (cual: string, block: ScrollLogicalPosition) =>
    js((suyo, a) => document.querySelector(suyo)!.scrollIntoView({ block: a }), cual, block);
  const ver = async (frases: Parameters<typeof conFrases>[0], mas: object = {}) => {
    await panel({ ...conFrases(frases), ...mas });
    await traer('#firmar-mas', 'center');
    return frasesDelSocio(js);
  };
  const frena = (frases: string[], que: string) =>
    frases.some(una => una.includes(que) && una.endsWith('no se fecha antes.'));

  await panel();
  await clicEn('#lista-firmar .plegable-boton');
  await parte('los saldos iniciales', async () => {
    const porConfirmar = await ver({ mas: [POR_CONFIRMAR] });
    dice(
      porConfirmar.includes(informa(POR_CONFIRMAR)) && !frena(porConfirmar, 'saldos iniciales'),
      `por confirmar, «Antes de firmar» lo dice y no frena la fecha (${porConfirmar.join(' ')})`,
    );
    await revisa('Antes de firmar, la primera auditoría por confirmar');
    await foto('saldos-por-confirmar');

    const sinPapel = await ver({ impide: [SIN_PAPEL] });
    dice(
      sinPapel.includes(impide(SIN_PAPEL)),
      `confirmada y sin su papel, no se fecha: lo dice «Antes de firmar» (${sinPapel.join(' ')})`,
    );
    await revisa('Antes de firmar, la primera auditoría sin su papel de saldos iniciales');
    await foto('saldos-sin-papel');

    const concluidos = await ver({ mas: [CONCLUIDOS] });
    dice(
      concluidos.includes(informa(CONCLUIDOS)) && !frena(concluidos, 'saldos iniciales'),
      `ya concluida, el socio la ve con su salvedad y ya no frena (${concluidos.join(' ')})`,
    );
    const mide = await js(() => {
      const frase = [...document.querySelectorAll('#firmar-mas .renglon-largo')].find(una =>
        una.textContent!.startsWith('Los saldos iniciales (primera'),
      )!;
      const [suya, tarjeta] = [frase, frase.closest('.glass, section, article')!].map(uno =>
        uno.getBoundingClientRect(),
      );
      return {
        adentro: suya!.left >= tarjeta!.left - 1 && suya!.right <= tarjeta!.right + 1,
        // También lo que su “Ver más” guarda.
        renglones: Math.round(
          frase.scrollHeight / Number.parseFloat(getComputedStyle(frase).lineHeight),
        ),
      };
    });
    dice(
      mide.adentro && mide.renglones <= 6,
      `y su renglón no se sale de su tarjeta y es corto: seis renglones a lo más (${JSON.stringify(mide)})`,
    );
    await revisa('Antes de firmar, los saldos iniciales ya concluidos');
    await foto('saldos-concluida');
  });

  await parte('las estimaciones', async () => {
    const estimaciones = crearDice('estimaciones');
    const enCurso = await ver({ mas: [SIN_APROBAR] });
    estimaciones(enCurso.includes(informa(SIN_APROBAR)), 'con su papel sin aprobar, lo dice');
    const frases = await ver({ mas: [ESTIMACIONES] }, conEstimaciones());
    estimaciones(
      frases.includes(informa(ESTIMACIONES)) && !frena(frases, 'estimaciones contables'),
      `en «Antes de firmar», entre lo que informa y sin impedir la fecha: las incorrecciones con su efecto, lo que no revela su incertidumbre y los indicios (${frases[1]})`,
    );
    await revisa('Antes de firmar, lo que salió de las estimaciones contables');
    await foto('estimaciones-antes-de-firmar');

    const filas = await js(() =>
      ['RSa4b5c6', 'RSe1b2c3'].map(id => {
        const fila = document.querySelector(`#riesgos-filas [data-id="${id}"]`)!;
        return {
          chip: fila.querySelector('.chip')!.textContent,
          tono: fila.querySelector('.chip')!.className,
          texto: fila.querySelector('.textos')!.textContent!,
          botones: [...fila.querySelectorAll('button')].map(uno => uno.textContent),
        };
      }),
    );
    const [incobrables, impuestos] = filas;
    estimaciones(
      incobrables!.chip === 'Sin conclusión' &&
        incobrables!.botones.includes('Platicarlo') &&
        [
          'Las estimaciones contables, con incertidumbre media, complejidad baja y subjetividad alta. Es significativo.',
          '“Antigüedad de saldos de clientes” (aprobado, evidencia fuerte)',
        ].every(suyo => incobrables!.texto.includes(suyo)),
      `la de cuentas incobrables: de dónde sale, con sus tres factores, y el papel que la prueba (${incobrables!.texto})`,
    );
    estimaciones(
      impuestos!.chip === 'Sin respuesta' &&
        impuestos!.tono.includes('rojo') &&
        impuestos!.texto.includes('Ningún papel del alcance lo prueba todavía'),
      `la del impuesto diferido, cuyo papel no está en el alcance: sin respuesta, en rojo (${impuestos!.texto})`,
    );
    await traer('[data-id="RSe1b2c3"]', 'start');
    await revisa('Antes de firmar, las estimaciones en la matriz de riesgos');
    await foto('estimaciones-en-la-matriz');
  });
});
