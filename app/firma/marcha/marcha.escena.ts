// La empresa en funcionamiento, de las señales de sus cifras a lo que concluye quien firma; si se puede auditar; y lo que se
// supo después de fechar el informe.

import { CORRECCIONES } from '../../../photo/ejemplo_correcciones.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { conFrases, frasesDelSocio } from '../../../photo/parte_firmar.ts';
import { ejemploAlCierre } from '../../agenda/fechas/comun/ejemplo.ts';
import { paraVer as delCalendario } from '../../agenda/fechas/comun/ver.ts';
import { sinParentesis } from '../../cimientos/texto/comun/citas.ts';
import { conMayuscula } from '../../cimientos/texto/comun/fecha.ts';
import { ejemplo as sinCorregir } from '../incorrecciones/comun/ejemplo.ts';
import { verIncorrecciones } from '../incorrecciones/comun/ver.ts';
import { sinSuPapel, sinSusCifras } from './comun/ejemplo.ts';
import { verMarcha } from './comun/ver.ts';

const MARCHA = '#firmar-marcha';
const AUDITABLE = '#firmar-auditable';
const TITULO = 'La empresa en funcionamiento';

/** Como lo ve quien la firma. */
const DEL_SOCIO = {
  correcciones: {
    ...CORRECCIONES,
    yo: { ...CORRECCIONES.yo!, personaId: 'p1', nombre: 'Jorge Medina' },
  },
};

const SIN_PAPEL =
  'hay señales sobre la empresa en funcionamiento (P7) y su papel todavía no entra al alcance: con señales, se revisa la evaluación de la dirección, sus planes y si hay una incertidumbre material (NIA 570 (Revisada), párrafo 16)';
const SIN_APROBAR =
  'falta la conclusión sobre la empresa en funcionamiento: su papel, “Negocio en marcha”, todavía no lo aprueba una persona (NIA 570 (Revisada), párrafo 16)';
const CONCLUIDA =
  'la empresa en funcionamiento: hay una incertidumbre material y está bien revelada; la opinión no se modifica, y el informe lleva su sección “Incertidumbre material relacionada con la empresa en funcionamiento”. Lo concluyó “Negocio en marcha”, que aprobó Laura Campos (NIA 570 (Revisada), párrafo 22)';

/** Lo que el calendario dice de algo que se supo después de fechar el informe. */
const DESPUES = {
  clave: 'despues',
  titulo: 'Lo que se supo después del informe',
  fecha: '2027-05-19',
  fundamento: 'NIA 560, párrafos 10 a 17; NIA 230, párrafo 13',
};
const POR_DECIDIR = {
  ...DESPUES,
  estado: 'falta',
  aviso: true,
  cuando: 'ayer',
  cuando_aviso: 'ayer',
  texto:
    'Se supo algo después de fechar el informe (P8). Falta platicarlo con la dirección y preguntarle cómo lo va a tratar (NIA 560, párrafo 10, incisos a y c), y que el socio que firma decida si cambian los estados financieros y qué informe sale (NIA 560, párrafos 10 a 13).',
};
const DECIDIDO = {
  ...DESPUES,
  estado: 'hecho',
  aviso: false,
  texto:
    'Ya lo decidió el socio que firma. P8: El informe conserva su fecha y lleva otra sólo para lo que cambió, la doble fecha; los hechos posteriores se revisan nada más para ese cambio.',
};

function conLoDeDespues(suya: typeof POR_DECIDIR | typeof DECIDIDO) {
  const dicho = ejemploAlCierre(true);
  const avisos = suya.aviso ? [suya] : [];
  return {
    fechas: delCalendario({ ...dicho, calendario: [...dicho.calendario, suya], avisos }),
    pedidoAlCliente: null,
  };
}

/** El renglón de la empresa en funcionamiento, y lo que se sale de él. */
const leerRenglon = ({ js }: Marco) =>
  js(() => {
    const fila = document.querySelector('#firmar-marcha > .fila-lista')!;
    const orilla = fila.getBoundingClientRect().right + 1;
    const todos = (que: string) =>
      [...fila.querySelectorAll(que)].filter(uno => uno.checkVisibility());
    const textos = (que: string) => todos(que).map(uno => uno.textContent!);
    return {
      titulo: textos('.nombre-papel')[0],
      chip: textos('.chip')[0],
      tono: todos('.chip')[0]!.className,
      notas: textos('.nota-papel'),
      lista: fila.querySelector('details') !== null,
      texto: fila.textContent!,
      botones: textos('button').filter(uno => !/^Ver (?:más|menos)$/.test(uno)),
      salidos: todos('.chip, .nota-papel, .detalle-trabaja, button')
        .filter(uno => uno.getBoundingClientRect().right > orilla)
        .map(uno => uno.textContent!.slice(0, 40)),
    };
  });
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
/** Para quien lo lee: sin nombres de programa ni cifras sueltas. */
const enSusPalabras = (texto: string) => !/\.py\b|\.json\b|\$\d/.test(texto);

export const marcha = recorrido({ nombre: 'marcha' }, async marco => {
  const { js, dice, crearDice, panel, clicEn, lee, parte, revisa, foto } = marco;
  const traer = (cual: string, block: ScrollLogicalPosition = 'start') =>
    js((suyo, a) => document.querySelector(suyo)!.scrollIntoView({ block: a }), cual, block);
  const seLee = async (donde: string, texto: string, que: string) => {
    const visto = await lee(donde);
    dice(visto?.texto.includes(texto), `${que} (${visto?.texto.slice(0, 160)})`);
  };

  await panel(DEL_SOCIO);
  await clicEn('#lista-firmar .plegable-boton');
  await parte('lo que decide quien firma', () =>
    enLasDos(marco, async sufijo => {
      await traer('#te-espera');
      await seLee('#te-espera', 'decidir si la auditoría se puede hacer', 'también le espera');
      await revisa(`lo que concluye quien firma, en lo que espera de él${sufijo}`);
      await foto(`espera-antes-de-firmar${sufijo}`);
      await traer(MARCHA);
      await seLee(MARCHA, 'Revisa su evidencia y concluye tú', 'concluido su papel, concluye él');
      await revisa(`la empresa en funcionamiento, para quien firma${sufijo}`);
      if (!sufijo) await foto('marcha');
      await clicEn(`${MARCHA} .boton-acento`);
      await seLee(MARCHA, '¿Concluyes como su papel?', '“Concluyo así” pregunta antes');
      await foto(`marcha-asi${sufijo}`);
      await clicEn(`${MARCHA} .pregunta-quita .boton-texto`);
      await traer(AUDITABLE);
      await seLee(AUDITABLE, 'elige una de las tres salidas', 'si se puede auditar, lo decide él');
      await revisa(`si se puede auditar${sufijo}`);
      if (!sufijo) await foto('auditable');
      await clicEn(`${AUDITABLE} .boton-acento`);
      await clicEn(`${AUDITABLE} .segmento button`);
      await seLee(AUDITABLE, 'Su fundamento: NIA 330', 'cada salida dice su fundamento');
      await foto(`auditable-decidir${sufijo}`);
      await clicEn(`${AUDITABLE} .pregunta-quita .boton-texto`);
    }),
  );

  await parte('lo que la empresa no corrigió', async () => {
    const INCORRECCIONES = '#firmar-incorrecciones';
    const incorrecciones = verIncorrecciones({ incorrecciones: sinCorregir() });
    await panel({ ...DEL_SOCIO, incorrecciones });
    await traer(INCORRECCIONES);
    await seLee(
      INCORRECCIONES,
      'la materialidad es de $290,000.00',
      'se compara, cada lado aparte',
    );
    await revisa('las incorrecciones sin corregir, para quien firma');
    await clicEn(`${INCORRECCIONES} .boton-acento`);
    await seLee(INCORRECCIONES, '¿Qué concluyes de ellas?', 'pasan la materialidad: concluye él');
    await foto('incorrecciones');
    await clicEn(`${INCORRECCIONES} .pregunta-quita .boton-texto`);
  });

  await parte('en la lista', async () => {
    await panel({ marcha: null, ...conFrases({ impide: [SIN_PAPEL] }) });
    const sinPapel = await frasesDelSocio(js);
    dice(
      sinPapel.includes(sinParentesis(`${conMayuscula(SIN_PAPEL)}: no se fecha antes.`)),
      `con señales y sin su papel, no se fecha: lo dice «Antes de firmar» (${sinPapel.join(' ')})`,
    );
    await traer('#firmar-mas', 'center');
    await revisa('Antes de firmar, con señales sobre la empresa en funcionamiento');
    await foto('marcha-sin-papel');
    await panel({ marcha: null, ...conFrases({ mas: [CONCLUIDA] }) });
    const concluida = await frasesDelSocio(js);
    dice(
      concluida.includes(sinParentesis(`${conMayuscula(CONCLUIDA)}.`)) &&
        !concluida.some(una => /empresa en funcionamiento.*no se fecha antes/.test(una)),
      `ya concluida, el socio la ve antes de fechar y ya no impide (${concluida.join(' ')})`,
    );
    await traer('#firmar-mas', 'center');
    await revisa('Antes de firmar, con la empresa en funcionamiento ya concluida');
    await foto('marcha-concluida');
  });

  await parte('las señales', async () => {
    const senales = crearDice('senales');
    const suya = sinSuPapel();
    await panel({ marcha: verMarcha({ marcha: suya }), ...conFrases({ impide: [suya.impide] }) });
    await traer(MARCHA, 'center');
    const visto = await leerRenglon(marco);
    senales(
      visto.titulo === TITULO &&
        visto.chip === 'Falta su papel' &&
        visto.notas[0] === suya.renglon &&
        visto.texto.includes('No deja fechar el informe hasta resolverlo.') &&
        igual(visto.botones, ['Platicarlo']),
      `con las señales de la balanza y sin su papel, no se fecha: lo dice su renglón, con ellas en corto, y “Platicarlo” (${JSON.stringify(visto.notas)})`,
    );
    const frases = await frasesDelSocio(js);
    senales(
      !frases.some(una => una.includes('empresa en funcionamiento')),
      `y su línea no se repite en la lista de lo que no deja fechar (${frases.join(' ')})`,
    );
    senales(enSusPalabras(visto.notas.join(' ')), 'sin nombres de programa ni cifras sueltas');
    await clicEn(`${MARCHA} summary`);
    await revisa('Antes de firmar, con las señales de la balanza del cierre');
    await foto('senales-antes-de-firmar');
    await clicEn(`${MARCHA} summary`);
  });

  await parte('su papel sin aprobar, y concluida', async () => {
    const papel = { nombre: 'Negocio en marcha', rubro: '100', estado: 'listo' };
    for (const [situacion, suya, chip, tono, lee] of [
      [
        'en_curso',
        { impide: SIN_APROBAR },
        'Su papel, sin aprobar',
        'espera',
        'No deja fechar el informe hasta resolverlo.',
      ],
      [
        'concluida',
        { impide: null, socio: CONCLUIDA },
        'Concluida',
        'listo',
        'que aprobó Laura Campos',
      ],
    ] as const) {
      await panel({
        marcha: verMarcha({ marcha: { ...sinSuPapel(), papel, situacion, ...suya } }),
        ...conFrases('socio' in suya ? { mas: [suya.socio] } : { impide: [suya.impide] }),
      });
      const visto = await leerRenglon(marco);
      const repetidas = (await frasesDelSocio(js)).filter(una =>
        una.includes('empresa en funcionamiento'),
      );
      dice(
        visto.chip === chip &&
          visto.tono.includes(tono) &&
          visto.texto.includes(lee) &&
          visto.texto.includes('No deja fechar') === (situacion === 'en_curso') &&
          igual(visto.botones, ['Platicarlo']) &&
          repetidas.length === 0,
        `“${chip}”: lo dice su renglón, y no se repite en la lista (${JSON.stringify([visto, repetidas])})`,
      );
    }
  });

  await parte('sin sus cifras, y con las de los estados', async () => {
    const criterio = crearDice('criterio');
    const [sinCifras, deLosEstados] = [sinSusCifras(), sinSuPapel('estados')];
    await enLasDos(marco, async sufijo => {
      await panel({ marcha: verMarcha({ marcha: sinCifras }) });
      await traer(MARCHA, 'center');
      const falta = await leerRenglon(marco);
      criterio(
        falta.titulo === TITULO &&
          falta.chip === 'Faltan sus cifras' &&
          falta.tono.includes('espera') &&
          igual(falta.notas, [sinCifras.renglon, sinParentesis(sinCifras.renglon_detalle)]) &&
          igual(falta.botones, ['Platicarlo']) &&
          enSusPalabras(falta.texto),
        `con la balanza que no se pudo leer, su pastilla dice qué espera, en amarillo; qué pedir, y por qué; sin frenar la fecha${sufijo} (${falta.chip}: ${falta.notas.join(' ')})`,
      );
      await revisa(`Antes de firmar, con la balanza que no se pudo leer${sufijo}`);
      await foto(`criterio-sin-cifras${sufijo}`);
      await panel({ marcha: verMarcha({ marcha: deLosEstados }) });
      await traer(MARCHA, 'center');
      const estados = await leerRenglon(marco);
      criterio(
        estados.chip === 'Falta su papel' &&
          igual(estados.notas, [
            deLosEstados.renglon,
            sinParentesis(deLosEstados.renglon_detalle),
            'No deja fechar el informe hasta resolverlo.',
          ]) &&
          !estados.texto.includes('balanza') &&
          !estados.lista,
        `con las de los estados financieros, las nombra así y no se fecha${sufijo} (${estados.chip}: ${estados.notas.join(' ')})`,
      );
      const salidos = [...falta.salidos, ...estados.salidos];
      criterio(salidos.length === 0, `nada se sale de su renglón${sufijo} (${salidos.join('; ')})`);
      await revisa(`Antes de firmar, con las señales de los estados financieros${sufijo}`);
      await foto(`criterio-estados${sufijo}`);
    });
  });

  await parte('después del informe', async () => {
    await panel(conLoDeDespues(POR_DECIDIR));
    const aviso = await lee('#aviso-fechas');
    await clicEn('#lista-calendario .plegable-boton');
    await clicEn('#ver-mas-calendario');
    const FILA = '#calendario-filas > :last-child';
    const falta = await lee(FILA);
    dice(
      [
        'Lo que se supo después del informe',
        'Falta',
        'platicarlo con la dirección',
        'que el socio que firma decida',
        DESPUES.fundamento,
      ].every(suyo => falta?.texto.includes(suyo)),
      `lo de después del informe, con lo que falta y su norma (${falta?.texto})`,
    );
    dice(
      aviso?.seVe && aviso.texto.includes('Lo que se supo después del informe'),
      `y avisa arriba (${aviso?.texto.slice(0, 160)})`,
    );
    await traer(FILA, 'center');
    await revisa('el calendario, con lo que se supo después del informe');
    await foto('marcha-despues-del-informe');
    await panel(conLoDeDespues(DECIDIDO));
    const hecho = await lee(FILA);
    dice(
      hecho?.texto.includes('Hecho') && hecho.texto.includes('la doble fecha'),
      `decidido, queda hecho con lo que decidió (${hecho?.texto})`,
    );
    await traer(FILA, 'center');
    await revisa('el calendario, con lo de después del informe ya decidido');
    await foto('marcha-despues-decidido');
  });
});
