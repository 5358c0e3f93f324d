import assert from 'node:assert/strict';
import test from 'node:test';
import { vistaResponsables } from '../../../calidad/responsables/comun/vista.ts';
import { abrirTodo, auditoria } from '../../../casa/renderer/de-prueba.ts';
import type { PlanId } from '../../../fila/turnos/comun/plan/planes.ts';
import { vistaPlan } from '../../../fila/turnos/comun/plan/vista.ts';
import { vistaPersonas } from '../../gente/comun/personas.ts';

const EQUIPO = { conectado: true, metodo: 'claude.ai', plan: 'team' };
const GUION = `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
  import { revisarEsperaCuenta } from './despacho/cuenta/renderer/espera.ts';
  recibirCambios({ trabajo: '/a', sinLeer: [], corridas: [], avance: { rubros: [], papeles: [] } });
  void revisarEsperaCuenta();
  window.picar = (donde, texto) =>
    [...document.querySelectorAll(donde + ' button')].find(b => b.textContent === texto).click();`;

test('con un plan de equipo, el panel pregunta qué lugar es y deja de preguntar al saberlo', async t => {
  let elegido: PlanId | null = null;
  let falla = true;
  let noSe = false;
  let sinLeer: object | null = null;
  const pagina = await abrirTodo(
    {
      cuenta: () => sinLeer ?? { resumen: 'Norte', titular: false, lugar: { lugar: null, noSe } },
      planClaude: () => vistaPlan(EQUIPO, elegido, null, null),
      miLugar({ lugar }: { lugar: string | null }) {
        if (falla) return { error: 'No hay espacio en la compu.' };
        noSe = lugar === null;
        if (noSe) return { ok: true, lugar, noSe };
        elegido = `team_${lugar}` as PlanId;
        return { ok: true, lugar };
      },
    },
    GUION,
  );
  t.after(pagina.cerrar);
  const fila = '[data-clave="lugar"]';
  await pagina.hasta(`$('${fila}')`);
  // Donde no cabe en un renglón, como con la letra más grande, lo que dice se dobla dentro de su tarjeta.
  const sobra = await pagina.ver<number>(`(() => {
    $('#te-espera').style.width = '240px';
    const orilla = cual => $('${fila} ' + cual).getBoundingClientRect().right;
    const da = orilla('.te-espera-cuanto') - orilla('.textos');
    $('#te-espera').style.width = '';
    return da;
  })()`);
  assert.ok(sobra < 1, `se sale ${sobra} px`);
  // Sin internet sigue esperando.
  sinLeer = { error: 'No hay internet.' };
  await pagina.ver('revisarEsperaCuenta()');
  assert.ok(await pagina.ver(`$('${fila}') !== null`));
  sinLeer = null;
  await pagina.ver(`picar('${fila}', 'Premium')`);
  await pagina.ver(`picar('${fila}', 'Guardar el lugar')`);
  await pagina.hasta(`$('${fila}').textContent.includes('No hay espacio en la compu.')`);
  falla = false;
  // Quien no lo sabe se lo pregunta a quien compró los lugares.
  await pagina.ver(`picar('${fila}', 'No sé')`);
  await pagina.ver(`picar('${fila}', 'Preguntarle')`);
  await pagina.hasta(`!$('${fila}')`);
  // Sin internet, o sin acceso a su despacho, no se le vuelve a preguntar.
  for (sinLeer of [{ error: 'No hay internet.' }, { error: 'Se quitó.', sinAcceso: true }]) {
    await pagina.ver('revisarEsperaCuenta()');
    assert.equal(await pagina.ver(`$('${fila}')`), null);
  }
  sinLeer = null;
  noSe = false;
  await pagina.ver('revisarEsperaCuenta()');
  await pagina.ver(`picar('${fila}', 'Premium')`);
  await pagina.ver(`picar('${fila}', 'Guardar el lugar')`);
  await pagina.hasta(`!$('${fila}')`);
  assert.equal(elegido, 'team_premium');
  assert.deepEqual(pagina.errores, []);
});

test('desde el panel se invita otra vez a quien no entró y se pone quién firma', async t => {
  const sinFirma = [{ trabajo: '/a', titulo: 'Norte, 2026', ejercicio: '2026' }];
  const copia = { empresa: 'e', ejercicio: '2026', compu: 'c' };
  const otras = [
    {
      clave: 'e:2026',
      titulo: 'Sur, 2026',
      lleva: 'la compu de Luis',
      copia,
      enLinea: true,
      entiende: true,
    },
  ];
  const pedidas: unknown[] = [];
  const dia = new Date().toISOString().slice(0, 10);
  const personas = Array.from({ length: 12 }, (_, i) => ({
    id: `p${i}`,
    nombre: `Persona ${i}`,
    estado: 'activa',
    compus: 1,
  }));
  const luis = { id: 'luis', nombre: 'Luis Mora', estado: 'invitada', invitacion_vence: dia };
  const vencidas = ['Ana', 'Eva'].map(id => ({ id, nombre: id, estado: 'invitacion_vencida' }));
  const quitado = { papel: 'seguimiento', que: 'quitado', quien: 'Rosa', a: 'Eva', fecha: dia };
  const responsables = vistaResponsables({
    titular: true,
    responsables_puede: true,
    responsables: { actuales: {}, registro: [quitado] },
  });
  let laNube = Promise.resolve();
  let contestar = () => {};
  const tarda = () =>
    new Promise<void>(listo => {
      contestar = listo;
    });
  const pagina = await abrirTodo(
    {
      cuenta: () => ({
        resumen: 'Norte',
        titular: true,
        personaId: 'titular',
        administra: true,
        responsables,
      }),
      async personas() {
        await laNube;
        return vistaPersonas(
          { datos: { titular: { rol: 'socio' }, personas: [...personas, luis, ...vencidas] } },
          { papelElegido: true, copiaApagada: false },
        );
      },
      encargados: () => null,
      compus: () => null,
      sinSocio: () => ({ locales: sinFirma, otras, decide: true }),
      calidadSocios: () => ({ lista: [{ id: 'titular', nombre: 'Rosa Peña' }] }),
      ponerSocioFirma(pedido: object) {
        pedidas.push(pedido);
        sinFirma.pop();
        return { ok: true };
      },
      misDecisiones: () => null,
      decidirDistancia(pedido: object) {
        pedidas.push(pedido);
        otras.pop();
        return { ok: true, id: 'd1', decidida: '', quien: 'la compu de Luis', en_linea: true };
      },
    },
    GUION,
  );
  t.after(pagina.cerrar);
  const firma = '[data-clave="socioFirma"]';
  await pagina.hasta(`$('${firma}')`);
  await pagina.ver(`picar('${firma}', 'Tú')`);
  // Mientras la lee, su renglón cambia: la pregunta sigue ahí.
  otras[0]!.titulo = 'Sur, S.A., 2026';
  await pagina.ver('revisarEsperaCuenta()');
  assert.match(await pagina.ver(`$('${firma} .pregunta-quita').textContent`), /¿La firmas tú/);
  // Lo contestado se quita sin esperar a la nube.
  laNube = tarda();
  await pagina.ver(`picar('${firma}', 'Ponerlo')`);
  await pagina.hasta(`$('${firma}').textContent.includes('Se lo mandas a esa compu')`);
  assert.deepEqual(pedidas.splice(0), [{ persona: 'titular', trabajo: '/a' }]);
  await pagina.ver(`picar('${firma}', 'Tú')`);
  await pagina.ver(`picar('${firma}', 'Mandarlo')`);
  await pagina.hasta(`!$('${firma}')`);
  contestar();
  const objeto = { persona: 'titular', nombre: 'Rosa Peña' };
  assert.deepEqual(pedidas, [{ copia, tipo: 'socio_firma', objeto, titulo: 'La firma Rosa Peña' }]);

  // De varias personas se llega a la primera, aunque el despacho sea grande.
  await pagina.ver(`picar('.te-espera-fila.rojo', 'Verlas')`);
  await pagina.hasta(`[...document.querySelectorAll('.persona-fila')].some(fila => {
    const { top, bottom } = fila.getBoundingClientRect();
    return fila.querySelector('strong').textContent === 'Ana' && top > 0 && bottom < innerHeight;
  })`);
  assert.equal(await pagina.ver(`$('.persona-fila .pregunta-quita')`), null);
  await pagina.ventana.tecla('Escape');
  // Y al papel de la calidad que se quedó sin nadie, que va abajo de todas.
  await pagina.ver(`picar('[data-clave="sinResponsable"]', 'Asignarlo')`);
  await pagina.hasta(`(({ top, bottom } = {}) => top > 0 && bottom < innerHeight)(
    $('.responsables [data-papel="seguimiento"]')?.getBoundingClientRect())`);
  await pagina.ventana.tecla('Escape');
  // Se quita sin esperar a la nube.
  laNube = tarda();
  await pagina.ver(`picar('.te-espera-fila.rojo', 'Ya no hace falta')`);
  await pagina.hasta(`!$('.te-espera-fila.rojo')`);
  contestar();

  const invitacion = '[data-clave="invitacion"]';
  // La nube tarda diez segundos, que aquí pasan más aprisa.
  await pagina.ver(`(() => {
    const deVerdad = setTimeout;
    window.vueltas = 0;
    window.setTimeout = (f, ms, ...mas) => {
      if (ms === 120) vueltas++;
      return deVerdad(f, ms === 120 ? 20 : ms, ...mas);
    };
  })()`);
  laNube = tarda();
  await pagina.ver(`picar('${invitacion}', 'Invitar otra vez')`);
  await pagina.hasta('vueltas > 80');
  contestar();
  await pagina.hasta(`$('.persona-fila .pregunta-quita')?.checkVisibility()`);
  assert.match(
    await pagina.ver(`$('.persona-fila .pregunta-quita').textContent`),
    /^¿Invitar otra vez a Luis Mora\?/,
  );
  // La nueva vence en una semana: al cerrar la cuenta ya no espera.
  luis.invitacion_vence = '2999-01-01';
  await pagina.ventana.tecla('Escape');
  await pagina.ventana.tecla('Escape');
  await pagina.hasta(`!$('${invitacion}')`);
  assert.deepEqual(pagina.errores, []);
});

test('quién firma una auditoría se pregunta en cuanto se conoce, aunque su disco sea lento', async t => {
  let auditorias: ReturnType<typeof auditoria>[] = [];
  let falta = true;
  let preguntas = 0;
  let alAcabar = () => {};
  // Al abrir se pregunta dos veces.
  const yaPregunto = new Promise<void>(listo => {
    alAcabar = listo;
  });
  const pagina = await abrirTodo(
    {
      cuenta: () => ({ resumen: 'Norte', titular: true }),
      auditorias: () => ({ actual: null, auditorias }),
      sinSocio() {
        if (++preguntas === 2) alAcabar();
        const suya = { trabajo: '/a', ejercicio: '2026' };
        const todas = auditorias.map(una => ({ ...suya, titulo: `${una.empresa}, 2026` }));
        return { locales: falta ? todas : [] };
      },
      calidadSocios: () => ({ lista: [{ id: 'titular', nombre: 'Rosa Peña' }] }),
    },
    `import { pintarAuditorias } from './auditorias/lista/renderer/lista.ts';
    window.pintarAuditorias = pintarAuditorias;
    ${GUION}`,
  );
  t.after(pagina.cerrar);
  await pagina.ver('pintarAuditorias()');
  await yaPregunto;
  auditorias = [auditoria('Norte', '2026')];
  await pagina.ver('pintarAuditorias()');
  await pagina.hasta(`$('[data-clave="socioFirma"]')`);
  // Con otro nombre, también se dice con ése.
  auditorias = [auditoria('Sureste', '2026')];
  await pagina.ver('pintarAuditorias()');
  await pagina.hasta(`$('[data-clave="socioFirma"]')?.textContent.includes('Sureste')`);
  // En un legajo cerrado, en cuanto se le abre un cambio.
  falta = false;
  auditorias = [auditoria('Centro', '2026')];
  await pagina.ver('pintarAuditorias()');
  await pagina.hasta(`!$('[data-clave="socioFirma"]')`);
  falta = true;
  auditorias = [auditoria('Centro', '2026', { conCambio: { 2026: 1 } })];
  await pagina.ver('pintarAuditorias()');
  await pagina.hasta(`$('[data-clave="socioFirma"]')?.textContent.includes('Centro')`);
  assert.deepEqual(pagina.errores, []);
});

test('quién firma se pregunta en cuanto llega la copia de otra compu, o cambia algo del despacho', async t => {
  const otras: object[] = [];
  const pagina = await abrirTodo(
    {
      cuenta: () => ({ resumen: 'Norte', titular: true }),
      sinSocio: () => ({ locales: [], otras, decide: true }),
      calidadSocios: () => ({ lista: [{ id: 'titular', nombre: 'Rosa Peña' }] }),
    },
    `import { iniciarEsperaCuenta } from './despacho/cuenta/renderer/espera.ts';
    varemo.alCambiarSinFirma = avisar => (window.llegaron = avisar);
    varemo.alAcceso = avisar => (window.cambioElDespacho = avisar);
    iniciarEsperaCuenta();
    ${GUION}`,
  );
  t.after(pagina.cerrar);
  await pagina.ver('revisarEsperaCuenta()');
  const copia = { empresa: 'e', ejercicio: '2026', compu: 'c' };
  otras.push({ clave: 'e:2026', titulo: 'Sur, 2026', lleva: 'la compu de Luis', copia });
  await pagina.ver('llegaron()');
  await pagina.hasta(`$('[data-clave="socioFirma"]')?.textContent.includes('Sur, 2026')`);
  otras.pop();
  await pagina.ver('cambioElDespacho()');
  await pagina.hasta(`!$('[data-clave="socioFirma"]')`);
  assert.deepEqual(pagina.errores, []);
});

test('de varias sin quién las firme, se pregunta primero por la que se ve', async t => {
  const locales = ['a', 'b'].map(una => ({ trabajo: `/${una}`, titulo: `${una}, 2026` }));
  const pagina = await abrirTodo(
    {
      cuenta: () => ({ resumen: 'Norte', titular: false, personaId: 'p1' }),
      sinSocio: () => ({ locales }),
      calidadSocios: () => ({
        lista: [
          { id: 'titular', nombre: 'Rosa Peña' },
          { id: 'p1', nombre: 'Julián Ortega' },
        ],
      }),
    },
    `window.ve = trabajo =>
      recibirCambios({ trabajo, sinLeer: [], corridas: [], avance: { rubros: [], papeles: [] } });
    ${GUION}`,
  );
  t.after(pagina.cerrar);
  const dice = `$('[data-clave="socioFirma"] .detalle')?.textContent`;
  for (const [una, otra] of ['ab', 'ba', 'ab']) {
    await pagina.ver(`ve('/${una}')`);
    await pagina.hasta(`${dice}?.startsWith('“${una}, 2026”') && ${dice}.includes('“${otra}, ')`);
  }
  // A un socio no se le habla de él como de alguien más.
  assert.deepEqual(await pagina.ver(`textos('[data-clave="socioFirma"] button')`), [
    'Rosa Peña',
    'Tú',
  ]);
  assert.deepEqual(pagina.errores, []);
});

test('al despacho se le pregunta cada minuto mientras no contesta, y otra vez al cambiar el día', async t => {
  let preguntas = 0;
  let anio = 2026;
  const pagina = await abrirTodo(
    {
      // Al abrir se le pregunta un par de veces.
      cuenta: () =>
        ++preguntas < 6
          ? { error: 'No hay internet.' }
          : { calidadEspera: { anio, independencia: true } },
      // De la que se acaba de dar de alta en un disco lento se sabe después que lo demás.
      sinSocio: () =>
        preguntas < 9
          ? { locales: [], porLeer: true }
          : { locales: [{ trabajo: '/a', ejercicio: '2026', titulo: 'Norte, 2026' }] },
      calidadSocios: () => ({ lista: [{ id: 'titular', nombre: 'Rosa Peña' }] }),
    },
    // Aquí los minutos pasan más aprisa.
    `import { revisarSiYaToca } from './despacho/cuenta/renderer/espera.ts';
    window.pasan = ms => revisarSiYaToca(new Date(Date.now() + ms));
    ${GUION}
    const { setTimeout: espera } = window;
    window.setTimeout = (f, ms) => espera(f, ms / 200);`,
  );
  t.after(pagina.cerrar);
  await pagina.hasta(`$('[data-clave="independencia"]')`);
  await pagina.hasta(`$('[data-clave="socioFirma"]')`);
  // La compu despierta en enero: ya no espera la del año pasado.
  anio = 2027;
  assert.equal(await pagina.ver('pasan(24 * 3_600_000)'), true);
  await pagina.hasta(`$('[data-clave="independencia"]').textContent.includes('2027')`);
  assert.deepEqual(pagina.errores, []);
});

test('a quien le entró otra compu con su nombre se le dice, y la saca desde ahí', async t => {
  let otrasCompus = [{ compu: 'c1', entro: '2026-12-24T16:42:00Z', invito: 'Luis Mora' }];
  const quitadas: string[] = [];
  const pagina = await abrirTodo(
    {
      cuenta: () => ({ resumen: 'Norte', titular: false, otrasCompus }),
      quitarCompu(compu: string) {
        quitadas.push(compu);
        otrasCompus = [];
        return { ok: true };
      },
    },
    GUION,
  );
  t.after(pagina.cerrar);
  const fila = '[data-clave="otraCompu"]';
  await pagina.hasta(`$('${fila}')`);
  assert.match(
    await pagina.ver(`$('${fila}').textContent`),
    /Entró otra compu con tu nombre.*Luis/,
  );
  await pagina.ver(`picar('${fila}', 'Quitarle el acceso')`);
  // Quien sigue es la persona que lo lee, no quien entró con su nombre.
  assert.match(await pagina.ver(`$('${fila}').textContent`), /Tú sigues en ésta\./);
  await pagina.ver(`picar('${fila}', 'Sí, quitárselo ya')`);
  await pagina.hasta(`!$('${fila}')`);
  assert.deepEqual([quitadas, pagina.errores], [['c1'], []]);
});
