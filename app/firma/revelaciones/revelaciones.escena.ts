// Lo que falta revelar en las notas: cada cosa con su NIF y, antes de saberlo, cómo va su papel y el pedido que lo mueve.

import { crearBloques, igual } from '../../../photo/bloques.ts';
import { EL_AUXILIAR, enVariasCompus } from '../../../photo/ejemplo_equipo.ts';
import { recorrido } from '../../../photo/marco.ts';
import { conFrases, frasesDelSocio } from '../../../photo/parte_firmar.ts';
import { ejemplo } from './comun/ejemplo.ts';

const BLOQUE = '#firmar-revelaciones';
const AL_ALCANCE = '#revelaciones-filas .boton-acento';
const DEL_SOCIO =
  'en el borrador de las notas, 2 revelaciones que piden las NIF faltan y 1 no alcanza (están en “Lo que falta revelar”; 3 van a la carta de observaciones): si la empresa no las corrige, son incorrecciones de revelación (NIA 450, párrafo 4, inciso a, y NIA 705 (Revisada), párrafo 23, por verificar)';
/** Como se lee: la norma, sin sus paréntesis de adentro. */
const SE_LEE = `${DEL_SOCIO.replace('en el', 'En el').replace('(Revisada)', 'Revisada')}.`;
const ANOTADAS = { revelaciones: ejemplo() };
const COMPLETAS = {
  ...ejemplo(),
  faltan: [],
  texto:
    'El borrador de las notas trae lo que piden las NIF para esta empresa. Lo revisó “Revelaciones contra las NIF”, que aprobó Laura Campos.',
};

export const revelaciones = recorrido({ nombre: 'revelaciones' }, async marco => {
  const { clicEn, dice, foto, js, lee, revisa } = marco;
  const { leeBloque, pinta, pintaCopia } = crearBloques(marco);

  await pinta(BLOQUE, ANOTADAS, conFrases({ mas: [DEL_SOCIO] }));
  const visto = await leeBloque(BLOQUE);
  const filas = visto?.filas ?? [];
  dice(
    visto?.titulo === 'Lo que falta revelar' &&
      igual(
        filas.map(({ titulo, chip, tono }) => [titulo, chip, tono]),
        [
          ['NIF C-13, párrafo 61.10', 'Falta', 'rojo'],
          ['NIF D-5, sección 61', 'Falta', 'rojo'],
          ['NIF C-19, sección 61', 'No alcanza', 'espera'],
        ],
      ),
    `después de lo que se revisó desde fuera: cada una con su NIF y su párrafo y su chip (${JSON.stringify(filas.map(({ titulo, chip }) => [titulo, chip]))})`,
  );
  dice(
    igual(filas[0]?.etiquetas, ['Lo que falta:']) &&
      igual(filas[2]?.etiquetas, ['Lo que pide:', 'Lo que falta:']) &&
      /Va a la carta de observaciones\..*La cita, por verificar/.test(filas[0]!.texto) &&
      filas.every(({ botones }) => igual(botones, ['Platicarlo'])),
    `con lo que pide y lo que falta en negritas, si va a la carta, su cita por verificar y “Platicarlo” (${filas[0]?.texto.slice(0, 200)})`,
  );
  const plegado = filas.map(({ plegados }) => plegados);
  dice(
    igual(plegado, [...Array(2).fill([{ dice: 'Lo que pide', abierto: false }]), []]),
    `de lo que falta del todo, lo que pide va plegado; de lo que no alcanza, a la vista (${JSON.stringify(plegado)})`,
  );
  dice(
    /2 revelaciones faltan y 1 no alcanza\..*el socio que firma decide si son materiales/.test(
      visto?.nota ?? '',
    ),
    `arriba, cuántas y que el socio decide (${visto?.nota})`,
  );
  const delSocio = await frasesDelSocio(js);
  dice(
    delSocio.includes(SE_LEE),
    `y entre lo que el socio ve antes de fechar, sin impedirlo (${delSocio[1]})`,
  );
  await revisa('Antes de firmar, lo que falta revelar');
  await foto('revelaciones-faltan');

  await pinta(BLOQUE, { revelaciones: ejemplo('sin_papel') });
  const [sinPapel, ...mas] = (await leeBloque(BLOQUE))?.filas ?? [];
  dice(
    mas.length === 0 &&
      sinPapel?.chip === 'No está en el alcance' &&
      igual(sinPapel.botones, ['Que entre al alcance', 'Platicarlo']) &&
      sinPapel.texto.includes('nadie ha revisado el borrador de las notas'),
    `sin su papel: lo dice, con su salida (${JSON.stringify(sinPapel)})`,
  );
  await revisa('Antes de firmar, sin la lista de revelaciones en el alcance');
  await foto('revelaciones-sin-papel');
  await clicEn(AL_ALCANCE);
  const pregunta = await lee('#revelaciones-filas .pregunta-quita');
  dice(
    pregunta?.texto.includes('¿Que entre al alcance?') &&
      pregunta.texto.includes('borrador de las notas') &&
      igual(
        pregunta.botones.map(([texto]) => texto),
        ['Cancelar', 'Que entre'],
      ),
    `“Que entre al alcance” pregunta antes, con su “Cancelar” (${pregunta?.texto.slice(0, 220)})`,
  );
  await revisa('Antes de firmar, la pregunta de “Que entre al alcance”');
  await foto('revelaciones-sin-papel-pregunta');
  await clicEn('#revelaciones-filas .pregunta-quita .boton-texto');

  await pinta(BLOQUE, { revelaciones: ejemplo('sin_papel') }, enVariasCompus(EL_AUXILIAR, [], {}));
  const suyo = await js(cual => {
    const boton = document.querySelector<HTMLElement>(cual);
    return boton && { apagado: boton.ariaDisabled === 'true', dice: boton.title };
  }, AL_ALCANCE);
  dice(
    suyo?.apagado && suyo.dice === 'Lo decide el encargado o el socio de la auditoría.',
    `a una auxiliar, “Que entre al alcance” va apagado y dice su porqué de verdad, no “El asistente no está conectado.” (${JSON.stringify(suyo)})`,
  );
  await revisa('Antes de firmar, “Que entre al alcance” como auxiliar');
  await foto('fixapp14-alcance-auxiliar');

  await pinta(BLOQUE, { revelaciones: ejemplo('por_anotar') });
  const porAnotar = (await leeBloque(BLOQUE))?.filas[0];
  dice(
    porAnotar?.chip === 'Por anotar' && igual(porAnotar.botones, ['Anotarlo', 'Platicarlo']),
    `aprobado sin anotar, con “Anotarlo” (${JSON.stringify(porAnotar?.botones)})`,
  );
  await pinta(BLOQUE, { revelaciones: COMPLETAS });
  const completas = (await leeBloque(BLOQUE))?.filas ?? [];
  dice(
    igual(
      completas.map(({ chip, tono }) => [chip, tono]),
      [['Completas', 'listo']],
    ),
    `sin nada que falte, “Completas” en verde (${JSON.stringify(completas)})`,
  );
  await revisa('Antes de firmar, las notas completas');
  await foto('revelaciones-completas');

  await pintaCopia(BLOQUE, ANOTADAS);
  const enLaCopia = (await leeBloque(BLOQUE))?.filas.map(({ botones }) => botones);
  dice(
    igual(enLaCopia, [[], [], []]),
    `en la copia del socio, sólo para ver (${JSON.stringify(enLaCopia)})`,
  );
  await revisa('Antes de firmar, lo que falta revelar en la copia del socio');
  await foto('revelaciones-en-la-copia');
});
