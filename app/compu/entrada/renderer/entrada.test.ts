import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { abrirTodo, auditoria, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { EstadoDeGuia } from '../../guia/comun/estado.ts';
import { aviso, type Hechos, pasos, soloRevisa } from '../../guia/comun/pasos.ts';
import type { MarcasDeGuia } from '../../guia/comun/puente.ts';
import { loTuyo } from '../../guia/comun/tuyo.ts';
import type { PrimerosPasos } from '../comun/registro.ts';

const cuenta = (plan: string, conectado = true): ClaudeCodeStatus => ({
  instalado: true,
  version: '2',
  conectado,
  metodo: 'claude.ai',
  plan,
  cuenta: 'org-1',
});
const NUNCA = new Promise(() => {});

/** Una compu nueva; cada prueba le cambia lo suyo. */
const nueva = () => ({
  yaVio: false,
  enPasos: false,
  delDespacho: false,
  /** Lo que no contesta. */
  calla: '' as '' | 'pasos' | 'nube' | 'marcas',
  nube: NUNCA as Promise<unknown>,
  entra: NUNCA as Promise<unknown>,
  suyas: [] as object[],
  claude: cuenta('team') as ClaudeCodeStatus | null | Promise<never>,
  conectada: true,
  tardaClaude: false,
  ofrece: true,
  socio: false,
  tuyo: null as EstadoDeGuia['tuyo'],
  registro: {} as Pick<PrimerosPasos, 'pasos' | 'despues'>,
  pruebas: 0,
});
let compu = nueva();

function guia(): EstadoDeGuia {
  const hechos: Hechos = {
    windows: false,
    linuxListo: true,
    conectada: compu.conectada,
    despacho: true,
    avisos: false,
    administra: false,
    copia: false,
    invitada: false,
    socio: compu.socio,
    prueba: ['pendiente', 'elaborando', 'listo'][compu.pruebas] as Hechos['prueba'],
    auditorias: compu.suyas.length,
  };
  const va = pasos(hechos, compu.registro);
  return {
    ...va,
    sale: compu.ofrece,
    aviso: aviso(va, {
      ...(compu.registro.despues !== undefined && { despues: compu.registro.despues }),
    }),
    sinNia: false,
    sinNif: false,
    soloRevisa: soloRevisa(hechos),
    despacho: null,
    cuenta: null,
    tardaClaude: compu.tardaClaude,
    tuyo: compu.tuyo,
    prueba: { estado: hechos.prueba, texto: null, trabajo: null, espera: null },
  };
}

let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo(
    {
      entrada() {
        const { yaVio, enPasos, delDespacho } = compu;
        return { yaVio, enPasos, delDespacho, sinCuenta: false, veCopias: false, hojaCopia: false };
      },
      cuenta: () => (compu.calla === 'nube' ? compu.nube : { sinNube: true }),
      marcarEntrada: () => true,
      piezasCompu: () => null,
      revisarAlta: () => null,
      estado: () => (compu.claude === null ? NUNCA : compu.claude),
      entrar: () => compu.entra,
      pasoConAntivirus: () => null,
      privacidad: () => ({}),
      auditorias: () => ({ actual: null, auditorias: compu.suyas }),
      guia: () => (compu.calla === 'pasos' ? NUNCA : guia()),
      marcarGuia({ saltar, despues }: MarcasDeGuia) {
        if (despues !== undefined) compu.registro.despues = despues;
        if (saltar) compu.registro.pasos = { ...compu.registro.pasos, [saltar]: 'saltado' };
        return compu.calla === 'marcas' ? NUNCA : guia();
      },
      pruebaGuia() {
        compu.pruebas = 1;
        return { ok: true };
      },
    },
    // Con `aprisa`, los topes de la entrada duran la décima parte.
    `import { entrar } from './compu/entrada/renderer/entrar.ts';
     import { alSaberLoTuyo } from './compu/guia/renderer/vista.ts';
     import { bloqueDeLosPasos } from './compu/guia/renderer/tuyo.ts';
     import { guia } from './compu/guia/renderer/estado.ts';
     import { pintarAuditorias } from './auditorias/lista/renderer/lista.ts';
     const esperar = window.setTimeout;
     window.esperas = [];
     window.setTimeout = (f, ms, ...args) => {
       window.esperas.push(ms);
       return esperar(f, (ms ?? 0) / (window.aprisa ? 10 : 1), ...args);
     };
     Object.assign(window, { entrar, alSaberLoTuyo, bloqueDeLosPasos, guia, pintarAuditorias });`,
  );
});
after(() => pagina.cerrar());
beforeEach(() => {
  compu = nueva();
});

const enVista = (vista: string) => pagina.hasta(`vistaActual === '${vista}'`);
const boton = (paso: string, texto: string) =>
  pagina.ver(
    `[...document.querySelectorAll('[data-paso="${paso}"] button')]
       .find(b => b.checkVisibility() && b.textContent === '${texto}').click()`,
  );

test('de la bienvenida a trabajar, saltando o haciendo cada paso', async () => {
  await pagina.ver('void entrar()');
  await enVista('bienvenida');
  await pagina.pica('#empezar');
  await enVista('guia');
  await pagina.hasta(`$('[data-paso=avisos]')?.ariaCurrent === 'step'`);
  await boton('avisos', 'Saltar');
  await pagina.hasta(`$('[data-paso=avisos] .chip')?.textContent === 'Saltado'`);

  await boton('prueba', 'Hacer la prueba');
  await boton('prueba', 'Hacer la prueba');
  await pagina.hasta(`!$('[data-paso=prueba] button')`);
  compu.pruebas = 2;
  await pagina.hasta(`$('[data-paso=prueba]').classList.contains('hecho')`);

  await boton('carpetas', 'Dar de alta');
  await enVista('alta');
  await pagina.pica('#alta-cancelar');
  await enVista('guia');
  await boton('carpetas', 'Saltar');
  await pagina.hasta(`$('#vista-guia-titulo').textContent === 'Varemo está listo'`);
  await pagina.pica('#guia-empezar');
  await enVista('alta');
  // Ya no viene de sus pasos: dejarla no lo regresa a ellos.
  await pagina.pica('#alta-cancelar');
  await enVista('asistente');
});

test('los botones de los pasos llevan a donde dicen sin esperar a la nube', async () => {
  Object.assign(compu, { yaVio: true, calla: 'marcas' });
  await pagina.ver('void entrar()');
  await enVista('guia');
  await boton('carpetas', 'Dar de alta');
  assert.equal(await pagina.ver('vistaActual'), 'alta');
  await pagina.pica('#alta-cancelar');
  await enVista('guia');
  compu.suyas = [auditoria('Norte', '2026')];
  await pagina.pica('#guia-despues');
  await enVista('asistente');
});

test('quien termina de entrar a su cuenta cuando ya volvió a sus pasos, ahí la ve lista', async () => {
  let entro = (_: boolean) => {};
  const entra = new Promise<boolean>(listo => (entro = listo));
  Object.assign(compu, { yaVio: true, conectada: false, claude: cuenta('team', false), entra });
  compu.suyas = [auditoria('Norte', '2026')];
  await pagina.ver('void entrar()');
  await enVista('guia');
  await boton('cuenta', 'Conectar');
  await pagina.pica('#conexion-cuenta > button');
  await pagina.asienta();
  assert.equal(await pagina.ver(`seVe('#conexion-sin-cuenta')`), false, 'a sus pasos se regresa');
  await pagina.pica('#conexion-regresar');
  await enVista('guia');
  Object.assign(compu, { conectada: true, claude: cuenta('team') });
  entro(true);
  await pagina.hasta(`$('[data-paso=cuenta]').classList.contains('hecho')`);
});

test('lo que se deja para después espera arriba del panel, y ahí sigue al volver a abrir', async () => {
  Object.assign(compu, { yaVio: true, suyas: [auditoria('Norte', '2026')] });
  await pagina.ver('void entrar()');
  await enVista('guia');
  await pagina.pica('#guia-despues');
  await enVista('asistente');
  await pagina.hasta(`seVe('#aviso-guia')`);
  assert.equal(await pagina.ver(`$('#aviso-guia').innerText.trim()`), 'Primeros pasos · 3 de 5');
  // En «Tu cuenta» dijo que es socio: le tocan menos.
  compu.socio = true;
  await pagina.ver(`guia.actual.despacho = 'Peña y Asociados'; alSaberLoTuyo(null)`);
  await pagina.hasta(`$('#aviso-guia').innerText.includes('2 de 3')`);
  await pagina.ver('void entrar()');
  await enVista('asistente');
  await pagina.pica('#aviso-guia');
  await enVista('guia');
});

test('quien deja sus pasos a media cuenta y luego la conecta desde su auditoría, regresa a ella', async () => {
  const suyas = [auditoria('Norte', '2026')];
  Object.assign(compu, { yaVio: true, conectada: false, claude: cuenta('team', false), suyas });
  compu.registro.despues = true;
  await pagina.ver('void entrar()');
  await enVista('asistente');
  await pagina.pica('#aviso-guia');
  await boton('cuenta', 'Conectar');
  await pagina.pica('#aviso-guia');
  await enVista('guia');
  await pagina.pica('#guia-despues');
  await enVista('asistente');
  compu.claude = cuenta('team');
  await pagina.ver(`mostrar('conexion')`);
  await pagina.hasta(`$('#conexion-continuar').ariaDisabled !== 'true'`);
  await pagina.pica('#conexion-continuar');
  await pagina.hasta(`vistaActual !== 'conexion'`);
  assert.equal(await pagina.ver('vistaActual'), 'asistente');
});

test('a quien apenas empieza lo lleva a sus primeros pasos, aunque Claude Code no conteste', async () => {
  Object.assign(compu, { yaVio: true, claude: null });
  await pagina.ver('void entrar()');
  await enVista('guia');
});

test('quien ya trabaja aquí va directo a lo suyo, aunque Claude Code no conteste', async () => {
  Object.assign(compu, { yaVio: true, ofrece: false, suyas: [auditoria('Norte', '2026')] });
  await pagina.ver('void entrar()');
  await enVista('asistente');
  compu.claude = null;
  await pagina.ver('window.aprisa = true, void entrar()');
  await enVista('asistente');
  await pagina.ver('window.aprisa = false');
});

test('con la nube lenta, quien deja sus pasos ve que ya se abre', async () => {
  let contestar = (_: object) => {};
  Object.assign(compu, { yaVio: true, delDespacho: true });
  await pagina.ver('void entrar()');
  await enVista('guia');
  const nube = new Promise<object>(listo => (contestar = listo));
  Object.assign(compu, { calla: 'nube', nube });
  await pagina.pica('#guia-despues');
  await enVista('abriendo');
  contestar({ veVistas: false });
  await enVista('alta');
});

test('si la nube contesta después de pintar los pasos, a cada quien le quedan los suyos', async () => {
  Object.assign(compu, { yaVio: true });
  await pagina.ver('void entrar()');
  await enVista('guia');
  await pagina.hasta(`$('[data-paso=carpetas]')`);
  compu.socio = true;
  await pagina.ver('alSaberLoTuyo(null)');
  await pagina.hasta(`!$('[data-paso=carpetas]')`);
});

test('a quien ya no es socio se le quitan los pasos de socio, y no le salen los de una compu nueva', async () => {
  const deSocio = loTuyo({
    socio: { ve: true, decide: true, todas: true, celular: false },
    encargado: { lleva: false, sinElegir: false, conNube: true, hayAbierta: true },
    registro: {},
  });
  const suyas = [auditoria('Norte', '2026')];
  Object.assign(compu, { yaVio: true, ofrece: false, suyas, tuyo: deSocio });
  await pagina.ver('void entrar()');
  await enVista('asistente');
  await pagina.hasta(`seVe('#aviso-guia')`);
  // Lo supo al entrar a verlos.
  compu.tuyo = null;
  await pagina.pica('#aviso-guia');
  await pagina.hasta(`vistaActual === 'asistente' && !seVe('#aviso-guia')`);

  // Desde «Tu cuenta», que sigue abierta, dijo que otra vez lo es.
  await pagina.ver(
    `document.body.append(bloqueDeLosPasos()); document.body.lastChild.id = 'suyos'`,
  );
  await pagina.asienta();
  compu.tuyo = deSocio;
  await pagina.ver(`alSaberLoTuyo(${JSON.stringify(deSocio)})`);
  await pagina.hasta(`seVe('#aviso-guia')`);
  assert.match(await pagina.ver(`$('#suyos').innerText`), /Lo tuyo como socio\s*0 de 5/);
  await pagina.ver(`$('#suyos').remove()`);
  compu.tuyo = null;
  await pagina.ver('alSaberLoTuyo(null)');
  assert.equal(await pagina.ver(`seVe('#aviso-guia')`), false);
});

test('el socio que aquí sólo revisa deja de ser eso con su primera auditoría, y lo es otra vez sin ella', async () => {
  const revisa = `document.body.matches('.solo-revisa')`;
  Object.assign(compu, { yaVio: true, ofrece: false, socio: true });
  await pagina.ver('void entrar()');
  await pagina.hasta(revisa);
  for (const suyas of [[auditoria('Norte', '2026')], []]) {
    compu.suyas = suyas;
    await pagina.ver('pintarAuditorias()');
    await pagina.hasta(`${revisa} === ${suyas.length === 0}`);
  }
});

test('si Claude Code tarda en decir que ya tiene su cuenta, ese paso se pone listo solo', async () => {
  Object.assign(compu, { yaVio: true, conectada: false, tardaClaude: true });
  await pagina.ver('window.aprisa = true, void entrar()');
  await enVista('guia');
  await pagina.hasta(`$('[data-paso=cuenta]')?.classList.contains('falta')`);
  Object.assign(compu, { conectada: true, tardaClaude: false });
  await pagina.hasta(`$('[data-paso=cuenta]').classList.contains('hecho')`);
  await pagina.ver('window.aprisa = false');
});

test('en una compu lenta o con la nube callada, cada quien llega a lo suyo', async () => {
  for (const [suya, vista] of [
    [{ calla: 'pasos', enPasos: true }, 'guia'],
    [{ calla: 'pasos' }, 'asistente'],
    [{ calla: 'nube', ofrece: false, delDespacho: true }, 'asistente'],
    [{ calla: 'nube', ofrece: false }, 'alta'],
  ] as const) {
    compu = { ...nueva(), yaVio: true, ...suya };
    await pagina.ver('window.aprisa = true, void entrar()');
    await enVista(vista);
  }
  await pagina.ver('window.esperas = [], void entrar()');
  await enVista('alta');
  const espero = await pagina.ver('esperas.includes(2500)');
  assert.equal(espero, false, 'a la que ya hizo esperar no se le espera en cada pantalla');
  await pagina.ver('window.aprisa = false');
});

test('después de reiniciarse para actualizar, la persona sigue en la pantalla donde iba', async () => {
  Object.assign(compu, { ofrece: false, suyas: [auditoria('Norte', '2026')] });
  const otra = await abrirTodo(
    {
      entrada: () => ({ yaVio: false, enPasos: false, delDespacho: false, veCopias: false }),
      reanudar: () => ({ vista: 'alta', motivo: 'noche' }),
      auditorias: () => ({ actual: null, auditorias: compu.suyas }),
      estado: () => compu.claude,
      privacidad: () => ({}),
      guia,
    },
    `import { entrar } from './compu/entrada/renderer/entrar.ts'; Object.assign(window, { entrar });`,
  );
  await otra.ver('void entrar()');
  await otra.hasta(`vistaActual === 'alta'`);
  // Una sola vez: lo que abra después es lo de siempre.
  await otra.ver('void entrar()');
  await otra.hasta(`vistaActual === 'asistente'`);
  await otra.cerrar();
});

test('una cuenta personal sin confirmar pasa primero por su privacidad', async () => {
  Object.assign(compu, { yaVio: true, claude: cuenta('max') });
  await pagina.ver('void entrar()');
  await enVista('conexion');
  await pagina.hasta(`seVe('#conexion-regresar')`);
  await pagina.pica('#conexion-regresar');
  await enVista('guia');
  assert.deepEqual(pagina.errores, []);
});
