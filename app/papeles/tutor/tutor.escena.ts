// El modo tutor al revisar un papel: lo que explica, su pregunta contestada, saltada y apagada; su ajuste, y lo
// que contestó el equipo, que sólo le llega a quien responde por la calidad.

import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { conLateral } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as laCalidad } from '../../calidad/despacho/principal/ejemplo/contestar.ts';
import { foto as delTutor } from './principal/ejemplo.ts';

const AVANCE = {
  ...PANEL.avance!,
  rubros: [{ clave: '500', nombre: 'Efectivo en caja y bancos' }],
  papeles: [
    {
      rubro: '500',
      nombre: 'Revisión de bancos',
      corrida: 'foto-ag',
      estado: 'listo' as const,
    },
  ],
};

const REVISAR = '#revisar-filas .boton-acento';
const TARJETA = '#aprobar-tutor';
const [APAGAR, SALTAR, COMPROBAR] = [1, 2, 3].map(
  n => `${TARJETA} .tutor-botones > :nth-child(${n})`,
);
const PRIMERA = `${TARJETA} .tutor-opciones > :first-child`;
const CALIDAD = 'La calidad del despacho';

const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

export const tutor = recorrido({ nombre: 'tutor' }, async marco => {
  const { js, dice, panel, pon, parte, clicEn, hasta, revisa, foto } = marco;

  /** La tarjeta como la lee una persona; null si no está. */
  const lee = () =>
    js(cual => {
      const suya = document.querySelector(cual)!;
      if (!suya.checkVisibility() || suya.matches('.llegando')) return null;
      const limpio = (uno: Element | null | undefined) =>
        uno?.textContent?.replace(/\s+/g, ' ').trim() ?? '';
      const todos = (que: string) => [...suya.querySelectorAll(que)];
      const botones = (donde: string) =>
        todos(`${donde} button`)
          .filter(uno => uno.checkVisibility())
          .map(uno => [limpio(uno), !(uno as HTMLButtonElement).disabled] as const);
      const pastilla = suya.querySelector('.tutor-resultado .chip');
      return {
        titulo: limpio(suya.querySelector('.tutor-titulo')),
        icono: suya.querySelector('.tutor-titulo svg.icono') !== null,
        renglones: todos(':scope > .tutor-renglon').map(limpio),
        normas: todos(':scope > .tutor-renglon button').map(limpio),
        deDonde: limpio(suya.querySelector('.tutor-de-donde')),
        pregunta: limpio(suya.querySelector('.tutor-pregunta > .tutor-renglon')),
        opciones: todos('.tutor-opciones > button').map(uno => ({
          escogida: uno.ariaChecked === 'true',
          buena: uno.matches('.es-buena'),
          noEra: uno.matches('.no-era'),
          apagada: (uno as HTMLButtonElement).disabled,
        })),
        botones: botones('.tutor-botones'),
        resultado: [limpio(pastilla), pastilla?.className ?? ''].join(' · '),
        explica: limpio(suya.querySelector('.tutor-resultado .recuadro-explica')),
        ya: limpio(suya.querySelector('.tutor-ya')),
        apagar: limpio(suya.querySelector(':scope > .pregunta-quita .pregunta-quita-titulo')),
        alApagar: botones(':scope > .pregunta-quita').map(([texto]) => texto),
      };
    }, TARJETA);

  const seVe = (cual: string) => hasta(`!!document.querySelector('${cual}')?.checkVisibility()`);
  const cierra = async () => {
    await clicEn('#aprobar-cerrar');
    await hasta(`!document.querySelector('#aprobar').checkVisibility()`);
  };
  /** Abre el papel, y contesta cuando ya se sabe si trae la tarjeta. */
  const abre = async (con: Partial<typeof delTutor> = {}) => {
    if (await js(`document.querySelector('#aprobar').checkVisibility()`)) await cierra();
    pon(delTutor, { contestada: false, ...con });
    await clicEn(REVISAR);
    await seVe('#aprobar-papel .fuente-aprobar');
    await js(`varemo.tutorDelPapel({}).then(() => fotografo.esperarPintado())`);
    return lee();
  };
  const alCentro = (cual: string) =>
    js(uno => document.querySelector(uno)!.scrollIntoView({ block: 'center' }), cual);
  const contesta = async () => {
    await clicEn(PRIMERA);
    const antes = await lee();
    await clicEn(COMPROBAR!);
    await seVe('.tutor-resultado');
    await alCentro('.tutor-resultado');
    return { antes, despues: await lee() };
  };

  pon(delTutor, { activo: true, caso: 'ficha', apagado: false, contestada: false });
  await js('pintarAjusteTutor()');
  await panel({ avance: AVANCE, corridas: [] });
  await clicEn('#lista-revisar .plegable-boton');

  await parte('la tarjeta', async () => {
    const vista = await abre();
    dice(
      vista?.titulo === 'Para aprender de este papel' && vista.icono,
      `la tarjeta, en «Revisar», con su título y su ícono (${JSON.stringify([vista?.titulo, vista?.icono])})`,
    );
    const [probo = '', norma = ''] = vista?.renglones ?? [];
    dice(
      probo.startsWith('Qué se probó: Que el saldo de cada cuenta de banco') &&
        norma.startsWith(
          'Con qué norma: La NIA 505, sobre confirmaciones externas, y la NIA 520',
        ) &&
        norma.includes('la NIF C-1 (por verificar).'),
      `los dos renglones, con su etiqueta en negritas y la marca de lo que sigue por verificar (${JSON.stringify(vista?.renglones)})`,
    );
    dice(
      igual(vista?.normas.slice(0, 2), ['Ver la NIA 505', 'Ver la NIA 520']),
      `un “Ver la norma” por cada NIA, que dice cuál (${JSON.stringify(vista?.normas)})`,
    );
    dice(
      vista?.deDonde.startsWith('De la ficha técnica de su instructivo'),
      `y de dónde sale lo que dice, en gris (${vista?.deDonde})`,
    );
    dice(
      vista?.pregunta ===
        'Para comprobar que se entendió: Este papel cita la NIA 505, confirmaciones externas. ¿Qué pide esa norma?' &&
        vista.opciones.length === 3 &&
        !vista.opciones.some(({ escogida }) => escogida) &&
        igual(vista.botones, [
          ['Ya no me lo enseñes', true],
          ['Saltar', true],
          ['Comprobar', false],
        ]),
      `la pregunta, con tres opciones sin escoger, “Saltar” y “Comprobar” apagado hasta escoger (${JSON.stringify([vista?.pregunta, vista?.botones])})`,
    );
    const principales = await js(() =>
      [...document.querySelectorAll('#aprobar .boton-acento')]
        .filter(uno => uno.checkVisibility())
        .map(uno => uno.textContent!.trim()),
    );
    dice(
      principales.length === 1 && principales[0]!.startsWith('Aprobar'),
      `lo principal de la hoja sigue siendo “Aprobar”: la tarjeta no le compite (${JSON.stringify(principales)})`,
    );
    await enLasDos(marco, async sufijo => {
      await revisa(`el modo tutor, en «Revisar»${sufijo}`);
      await foto(`tutor-revisar${sufijo}`);
    });
  });

  await parte('no le atinó', async () => {
    const { antes, despues } = await contesta();
    dice(
      antes?.opciones[0]?.escogida && igual(antes.botones[2], ['Comprobar', true]),
      `al escoger, se marca y “Comprobar” se prende (${JSON.stringify(antes?.botones)})`,
    );
    const { explica = '', opciones = [] } = despues ?? {};
    dice(
      despues?.resultado === 'No exactamente · chip warn' &&
        opciones[1]?.buena &&
        opciones[0]?.noEra &&
        opciones.every(({ apagada }) => apagada) &&
        explica.startsWith('Lo que pide la NIA 505: pedirle directo a un tercero') &&
        explica.includes(
          'Las otras dos son de otras normas: la NIA 560, sobre hechos posteriores al cierre, y la NIA 550',
        ) &&
        igual(despues.botones, [['Ya no me lo enseñes', true]]),
      `si no le atina: “No exactamente”, la buena en verde y la explicación de las tres (${JSON.stringify([despues?.resultado, explica, despues?.botones])})`,
    );
    await revisa('el modo tutor: no le atinó');
    await foto('tutor-no-exactamente');
  });

  await parte('le atinó', async () => {
    const vista = await abre({ caso: 'lector' });
    const [probo = '', , concluyo = ''] = vista?.renglones ?? [];
    dice(
      probo.startsWith('Qué se probó: Se revisaron las facturas de los últimos cinco días') &&
        concluyo.startsWith('Qué concluyó: El corte de ventas es razonable') &&
        vista?.deDonde.includes('alguien de fuera') &&
        vista.pregunta === 'Para comprobar que se entendió: ¿Qué comprobó este papel?',
      `de lo que entendió el lector de fuera, con qué concluyó y su pregunta de qué comprobó (${JSON.stringify([vista?.renglones, vista?.deDonde])})`,
    );
    const { despues } = await contesta();
    dice(
      despues?.resultado === 'Así es · chip ok' &&
        despues.opciones[0]?.buena &&
        !despues.opciones.some(({ noEra }) => noEra) &&
        despues.explica.startsWith('Comprobó esto: que cada venta'),
      `si le atina: “Así es”, en verde, también con su explicación (${JSON.stringify([despues?.resultado, despues?.explica])})`,
    );
    await revisa('el modo tutor: le atinó');
    await foto('tutor-asi-es');
  });

  await parte('contestada y saltada', async () => {
    const vista = await abre({ caso: 'ficha', contestada: true });
    dice(
      vista?.ya === 'Ya contestaste la pregunta de este papel.' &&
        vista.opciones.length === 0 &&
        igual(vista.botones, [['Ya no me lo enseñes', true]]),
      `ya contestada, no vuelve a preguntar: los dos renglones y lo dice (${JSON.stringify([vista?.ya, vista?.botones])})`,
    );
    await abre();
    await clicEn(SALTAR!);
    await seVe('.tutor-ya');
    const saltada = await lee();
    dice(
      saltada?.ya === 'La saltaste: no vuelve a salir en este papel.' &&
        saltada.opciones.length === 0,
      `“Saltar” la quita y lo dice; la revisión sigue igual (${saltada?.ya})`,
    );
    dice(
      await js(() => {
        const suyo = document.querySelector<HTMLButtonElement>('#aprobar-boton')!;
        return suyo.checkVisibility() && !suyo.disabled && suyo.ariaDisabled !== 'true';
      }),
      '“Aprobar” sigue a la mano, con o sin contestar',
    );
  });

  const estado = () => js<string>(`document.querySelector('#tutor-estado').textContent`);
  await parte('apagarlo', async () => {
    await abre();
    await clicEn(APAGAR!);
    await seVe(`${TARJETA} > .pregunta-quita`);
    const vista = await lee();
    dice(
      vista?.apagar === '¿Apagar el modo tutor?' &&
        igual(vista.alApagar, ['Cancelar', 'Apagarlo']) &&
        vista.botones.length === 0,
      `“Ya no me lo enseñes” pregunta antes, ahí mismo, con “Cancelar” y “Apagarlo” (${JSON.stringify([vista?.apagar, vista?.alApagar])})`,
    );
    await alCentro(`${TARJETA} > .pregunta-quita`);
    await revisa('el modo tutor: apagarlo');
    await foto('tutor-apagar');
    await clicEn(`${TARJETA} > .pregunta-quita .hoja-acciones > :last-child`);
    await hasta(`document.querySelector('#tutor-estado').textContent === 'Apagado'`);
    dice(
      !(await lee()) && delTutor.apagado && (await estado()) === 'Apagado',
      `apagado: la tarjeta se va y Configuración dice “Apagado” (${await estado()})`,
    );
    dice(!(await abre()), 'y al revisar otro papel ya no sale');
    await cierra();
  });

  await parte('su ajuste', () =>
    conLateral(marco, async () => {
      await clicEn('#tutor-boton');
      await seVe('#tutor-ajuste');
      const visto = await js(() => ({
        rotulo: document.querySelector('#tutor-ajuste-sub')?.textContent,
        titulo: document.querySelector('#tutor-ajuste h2')?.textContent,
        prendido: document.querySelector<HTMLInputElement>('#tutor-casilla')!.checked,
        dice: document.querySelector('#tutor-interruptor')?.textContent?.trim(),
        boton: document.querySelector('#tutor-boton')!.checkVisibility(),
      }));
      dice(
        igual(visto, {
          rotulo: 'Configuración',
          titulo: 'Modo tutor',
          prendido: false,
          dice: 'Explicarme cada papel que reviso',
          boton: true,
        }),
        `Configuración › «Modo tutor»: su hoja, con el interruptor apagado (${JSON.stringify(visto)})`,
      );
      await clicEn('#tutor-casilla');
      await seVe('#tutor-ajuste-mensaje');
      const dicho = [
        await js<string>(`document.querySelector('#tutor-ajuste-mensaje').textContent`),
        await estado(),
      ];
      dice(
        igual(dicho, ['Prendido: te saldrá al revisar el siguiente papel.', 'Prendido']) &&
          !delTutor.apagado,
        `prenderlo otra vez, ahí mismo (${JSON.stringify(dicho)})`,
      );
      await revisa('Configuración, Modo tutor');
      await foto('tutor-ajuste');
      await clicEn('#tutor-ajuste-cerrar');
    }),
  );

  const BLOQUE = '#cuenta-cuerpo .calidad-bloque[data-bloque="capacitacion"]';
  await parte('la capacitación del equipo', async () => {
    pon(laCalidad, { calidad: null, como: 'titular' });
    await enSuParte(marco, CALIDAD, 'La capacitación del equipo', async () => {
      const visto = await js(cual => {
        const suyo = document.querySelector(cual)!;
        const textos = (que: string) =>
          [...suyo.querySelectorAll(que)].map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
        const hermanos = [...suyo.parentElement!.querySelectorAll<HTMLElement>('.calidad-bloque')];
        return {
          titulo: textos('h4')[0],
          pastillas: textos(':scope > .pastillas > .chip'),
          plegado: textos('.calidad-plegado > summary')[0],
          sigue: hermanos[hermanos.indexOf(suyo as HTMLElement) + 1]?.dataset.bloque,
          filas: textos('.calidad-fila'),
        };
      }, BLOQUE);
      const { filas, ...lomas } = visto;
      dice(
        igual(lomas, {
          titulo: 'La capacitación del equipo',
          pastillas: ['16 preguntas', '2 personas'],
          plegado: 'Lo más reciente · 4',
          sigue: 'evaluacion',
        }),
        `al titular, que responde por la calidad: la capacitación del equipo, antes de la evaluación (${JSON.stringify(lomas)})`,
      );
      dice(
        filas.some(
          una => una.startsWith('Ana Solís') && una.includes('Le atinó: a 7 de 9; saltó 1'),
        ),
        `por persona: a cuántas le atinó y cuántas saltó (${JSON.stringify(filas)})`,
      );
      await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), BLOQUE);
      await revisa('la capacitación del equipo, en la calidad del despacho');
      await foto('tutor-capacitacion');
    });
    pon(laCalidad, { calidad: null, como: 'socia' });
    await enSuParte(marco, CALIDAD, 'La evaluación', async () => {
      dice(
        await js(
          cual =>
            document.querySelector('#cuenta-cuerpo [data-bloque="evaluacion"]') !== null &&
            document.querySelector(cual) === null,
          BLOQUE,
        ),
        'a la socia, que no responde por la calidad, no le llega: nadie se califica en público',
      );
    });
  });

  await parte('sin su candado', async () => {
    pon(delTutor, { sinCandado: true });
    await js('pintarAjusteTutor()');
    const vista = await abre();
    dice(
      !vista && (await js(`document.querySelector('#tutor-boton').hidden`)),
      'con su candado apagado, la hoja de «Revisar» queda como antes y “Modo tutor” no sale en Configuración',
    );
  });
});
