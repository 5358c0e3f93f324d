// «El grupo»: cada componente con quién lo audita, cuando ya pasó la fecha del informe, y sin ninguno anotado. En una
// auditoría que no es de grupo no sale.

import { crearBloques, igual } from '../../../photo/bloques.ts';
import { recorrido } from '../../../photo/marco.ts';
import { conFrases, frasesDelSocio } from '../../../photo/parte_firmar.ts';
import { ejemplo } from './comun/ejemplo.ts';

const GRUPO = '#lista-grupo';
const DEL_SOCIO =
  'en el grupo, 2 componentes tienen pasos por hacer (Distribuidora del Valle Muestra, S.A. de C.V.; Servicios de Personal Muestra, S.A. de C.V.; están en “El grupo”): lo que regresó su auditor y lo posterior se evalúan antes de fechar (NIA 600 (Revisada), párrafos 45, 49 y 51)';
/** Con un color, de los que lleva una cuenta. */
const DE_COLOR = /\b(?:warn|espera|rojo|ok|listo|azul)\b/;

export const grupo = recorrido({ nombre: 'grupo', etiqueta: 'consolidados' }, async marco => {
  const { clicEn, dice, foto, hasta, js, lee, panel, revisa } = marco;
  const { leeBloque, pinta, pintaCopia, traer } = crearBloques(marco);
  const cuenta = () =>
    js(() => {
      const suya = document.querySelector('#cuenta-grupo')!;
      return [suya.textContent!, suya.className] as const;
    });
  /** Cuántos «Ver más» hay dentro de cada tarjeta. */
  const cortados = () =>
    js(() =>
      [...document.querySelectorAll('#grupo-filas .textos')]
        .filter(uno => uno.checkVisibility())
        .map(
          uno =>
            [...uno.querySelectorAll('button, .ver-mas')].filter(
              boton => boton.checkVisibility() && boton.textContent!.includes('Ver más'),
            ).length,
        ),
    );

  await panel({ grupo: null });
  const deOtra = await js(cual => document.querySelector<HTMLElement>(cual)!.hidden, GRUPO);
  dice(
    deOtra,
    `en una auditoría que no es de grupo, «El grupo» no sale: todo sigue igual (${deOtra})`,
  );

  await pinta(GRUPO, { grupo: ejemplo() });
  const visto = await leeBloque(GRUPO);
  const filas = visto?.filas ?? [];
  const [dicha, clases] = await cuenta();
  dice(
    visto?.titulo === 'El grupo' &&
      visto.icono &&
      dicha === '2 por hacer' &&
      !DE_COLOR.test(clases),
    `la sección, con su ícono y su cuenta “por hacer” sin color, como en toda la app (${JSON.stringify([visto?.titulo, dicha, clases])})`,
  );
  dice(
    visto?.nota ===
      '4 componentes: 1 listo, 2 con pasos por hacer y 1 que trabaja el equipo del grupo.',
    `arriba, cuántos y cómo van (${visto?.nota})`,
  );
  const pastillas = filas.map(({ chip, tono }) => [chip, tono]);
  dice(
    igual(pastillas, [
      ['Listo', 'listo'],
      ['1 de 4 pasos', 'espera'],
      ['Por empezar', 'espera'],
      ['Lo hace el equipo', ''],
    ]),
    `cada componente con su pastilla y su color: verde, amarillo, amarillo y gris (${JSON.stringify(pastillas)})`,
  );
  const [deAqui, deOtro, , delEquipo] = filas;
  dice(
    igual(deAqui?.etiquetas, [
      'Quién lo audita:',
      'Lo que se hace:',
      'Por qué:',
      'Hecho:',
      'Su auditoría:',
    ]) &&
      [
        'Hecho: sus cuatro pasos, del 10 de noviembre de 2026 al 24 de marzo de 2027.',
        'El mismo despacho, en otra auditoría',
        '27 de 31 papeles listos en su auditoría de 2026',
      ].every(frase => deAqui!.texto.includes(frase)),
    `la que audita el mismo despacho: cada renglón con su etiqueta en negritas, y cuántos papeles lleva (${JSON.stringify(deAqui?.etiquetas)})`,
  );
  dice(
    deOtro?.texto.includes(
      'Falta: su competencia y su independencia; lo que se le pidió de regreso; lo posterior al cierre.',
    ) && deOtro.texto.includes('Hecho: sus instrucciones por escrito (15 de noviembre de 2026).'),
    `la de otro despacho: lo hecho, con su fecha, y lo que falta (${deOtro?.texto})`,
  );
  dice(
    delEquipo?.texto.includes(
      'Su trabajo: En los papeles de esta auditoría, sin auditor del componente.',
    ) && delEquipo.texto.includes('Su cierre: 30 de septiembre de 2026: otro que el del grupo.'),
    `la del equipo del grupo, con dónde va su trabajo y su otra fecha de cierre (${delEquipo?.texto})`,
  );
  const suyos = await cortados();
  dice(
    igual(suyos, [0, 0, 0, 0]),
    `ningún “Ver más” dentro de una tarjeta de componente (${suyos})`,
  );
  dice(
    filas.every(({ botones }) => igual(botones, ['Platicarlo'])),
    `cada componente con su salida, “Platicarlo” (${JSON.stringify(filas.map(({ botones }) => botones))})`,
  );
  dice(
    !/\/Users\/|_control|\w\.(?:py|json)\b/.test(JSON.stringify(visto)),
    'ni una ruta ni un nombre de archivo de Varemo en lo que se ve',
  );
  await revisa('El grupo');
  await foto('consolidados-grupo');
  await traer('[data-componente="C3"]');
  await foto('consolidados-grupo-abajo');

  await clicEn('[data-componente="C2"] .bloque-botones button');
  await hasta(`document.querySelector('#sobre-chat').checkVisibility()`, 5000);
  const sobre = await lee('#sobre-texto');
  dice(
    sobre?.seVe &&
      /El grupo › .*Distribuidora del Valle Muestra, S\.A\. de C\.V\./.test(sobre.texto),
    `“Platicarlo” abre el chat sobre ese componente (${JSON.stringify(sobre)})`,
  );

  await pinta(GRUPO, { grupo: ejemplo('vencido') });
  const [listo, tarde, otraTarde] = (await leeBloque(GRUPO))?.filas ?? [];
  const [cuantas, deTarde] = await cuenta();
  dice(
    cuantas === '2 tarde' &&
      /\brojo\b/.test(deTarde) &&
      tarde?.tono === 'rojo' &&
      tarde.texto.includes(
        'Cómo va: Ya pasó la fecha del informe del grupo (26 de marzo de 2027).',
      ),
    `ya pasó la fecha del informe: la sección y los que faltan, en rojo, con por qué (${JSON.stringify([cuantas, deTarde, tarde?.texto])})`,
  );
  const porques = [listo, tarde, otraTarde].map(una => [
    una?.etiquetas.includes('Por qué:'),
    una?.etiquetas.includes('Falta:'),
    una?.plegados.map(uno => uno.dice).join(),
  ]);
  dice(
    igual(porques, [[true, false, ''], ...Array(2).fill([false, true, '¿Por qué?'])]),
    `con lo que falta a la vista, su porqué va plegado; el que está listo lo trae a la vista (${JSON.stringify(porques)})`,
  );
  await revisa('El grupo, ya pasó la fecha del informe');
  await foto('consolidados-vencido');

  await pinta(GRUPO, { grupo: ejemplo('sin_componentes') });
  const sin = ((await leeBloque(GRUPO))?.filas ?? []).map(una => [una.chip, una.botones]);
  const [deSin] = await cuenta();
  const sinCortar = await cortados();
  dice(
    deSin === 'Sin componentes' &&
      igual(sin, [['Por anotar', ['Platicarlo']]]) &&
      igual(sinCortar, [0]),
    `sin componentes: qué falta, entero y sin “Ver más”, y “Platicarlo” (${JSON.stringify([deSin, sin, sinCortar])})`,
  );
  await revisa('El grupo, sin componentes');
  await foto('consolidados-sin-componentes');

  await pinta('#firmar-mas', { grupo: ejemplo() }, conFrases({ mas: [DEL_SOCIO] }));
  await traer('#firmar-mas', 'center');
  const delGrupo = (await frasesDelSocio(js)).filter(uno => uno.startsWith('En el grupo'));
  dice(
    delGrupo.length === 1 &&
      /^En el grupo, 2 componentes tienen pasos por hacer \(.*están en “El grupo”\): .*párrafos 45, 49 y 51\)\.$/.test(
        delGrupo[0]!,
      ),
    `antes de firmar, el socio ve los componentes con pasos por hacer, sin que impida fechar (${JSON.stringify(delGrupo)})`,
  );
  await revisa('Antes de firmar, con el grupo');
  await foto('consolidados-antes-de-firmar');

  await pintaCopia(GRUPO, { grupo: ejemplo() });
  const copia = (await leeBloque(GRUPO))?.filas ?? [];
  dice(
    copia.length === 5 &&
      copia[4]!.titulo.startsWith('El papel “') &&
      copia.every(({ botones }) => botones.length === 0),
    `en la copia del socio, para ver y sin “Platicarlo” (${JSON.stringify([copia.length, copia[4]?.titulo])})`,
  );
  await revisa('El grupo, en la copia del socio');
  await foto('consolidados-en-la-copia');

  await pintaCopia(GRUPO, { grupo: { ...ejemplo(), papel: null } });
  await traer('#grupo-filas > :last-child', 'center');
  const sinPapel = (await leeBloque(GRUPO))?.filas.at(-1);
  marco.crearDice('arreglos4d')(
    sinPapel?.chip === 'Sin papel' &&
      sinPapel.titulo.includes('Auditoría de grupo') &&
      sinPapel.texto.includes('Que entre al alcance (lo pone la compu de') &&
      sinPapel.botones.length === 0,
    `en la copia, «El grupo» dice que falta su papel y dónde se pone, para leer (${JSON.stringify(sinPapel)})`,
  );
  await revisa('la copia del socio, el papel del grupo');
  await foto('arreglos4d-copia-grupo');
});
