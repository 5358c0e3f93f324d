import assert from 'node:assert/strict';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { nuevoId } from '../../../asistente/sesiones/comun/espera.ts';
import { prepararEspera } from '../../../asistente/sesiones/principal/mensajes/espera.ts';
import {
  type ParaCrear,
  Sesiones,
} from '../../../asistente/sesiones/principal/registro/registro.ts';
import type { LoQueTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { ClaudeAccountView } from '../comun/cuenta.ts';
import { crearCambio } from './cambio.ts';
import { crearClaude, type PiezasDeClaude } from './crear.ts';

const CONECTADA: ClaudeCodeStatus = {
  instalado: true,
  version: '2.1.310 (Claude Code)',
  conectado: true,
  metodo: 'claude.ai',
  plan: 'max',
  cuenta: 'una',
};

/** Cada paso queda apuntado; con «detenida», los que pasaron con la fila sin arrancar papeles. */
function aqui(trabaja: LoQueTrabaja = {}) {
  const compu = {
    trabaja,
    sale: true,
    detiene: true,
    deLaTerminal: false,
    pasos: [] as string[],
    /** Lo que se lee en «Tu cuenta» mientras los papeles se detienen. */
    alDetener: null as ClaudeAccountView | null,
    avisos: [] as [string, Partial<ClaudeAccountView> | undefined][],
  };
  const paso = (que: string) => {
    compu.pasos.push(cambio.cambiaDeCuenta() ? `${que} (detenida)` : que);
  };
  const estado = crearEstado();
  estado.ventana = {
    decir: (canal: string, dato?: Partial<ClaudeAccountView>) => compu.avisos.push([canal, dato]),
  } as never;
  const cambio = crearCambio({
    estado,
    async programa(_, args) {
      paso(args[0]!);
      compu.alDetener = (await cambio.respuestas.cuentaClaude()) as ClaudeAccountView;
      if (!compu.detiene) return { codigo: 1, salida: '' };
      compu.trabaja = {};
      return { codigo: 0, salida: '{"ok": true}' };
    },
    leerEstadoClaude: async () => CONECTADA,
    rechazada: async () => false,
    leerPrivacidad: async () => ({}),
    planElegido: async () => null,
    trabaja: async () => compu.trabaja,
    corren: async () => compu.trabaja.corridas?.length ?? 0,
    escribirCompu: async () => paso('compu'),
    vueltaFila: () => paso('vuelta'),
    detenerAsistentes: () => paso('asistentes'),
    cerrarAsistentes: () => paso('cierra'),
    esDeLaTerminal: () => compu.deLaTerminal,
    async salir() {
      paso('sale');
      return compu.sale;
    },
    olvidar: () => paso('olvida'),
    pausa: async () => {},
  });
  return { compu, ...cambio, ...cambio.respuestas };
}

test('esperar deja acabar lo que corre, detiene la fila y hasta entonces sale', async () => {
  const { compu, salirClaude, revisarCambio, cambiaDeCuenta } = aqui({
    asistente: true,
    corridas: [{ papel: 'Revisión de bancos' }],
  });
  const pregunta = await salirClaude('ahora');
  assert.ok('preguntar' in pregunta && pregunta.pregunta.tipo === 'trabaja');
  assert.equal(cambiaDeCuenta(), false);

  const espera = await salirClaude('esperar');
  assert.ok('aviso' in espera && espera.boton === 'No esperar');
  assert.equal(
    espera.aviso,
    'Cambias de cuenta en cuanto terminen el asistente y “Revisión de bancos”. Mientras, no arranca otro papel.',
  );
  assert.equal(espera.texto, 'Conectada con tu cuenta de Claude, plan Max o Ultra.');
  await revisarCambio();
  assert.deepEqual(compu.pasos, ['compu (detenida)'], 'nada se cortó');

  compu.trabaja = {};
  await revisarCambio();
  assert.deepEqual(compu.pasos.slice(1), [
    'compu (detenida)',
    'cierra (detenida)',
    'sale (detenida)',
    'olvida (detenida)',
    'compu',
    'vuelta',
  ]);
  assert.equal(compu.avisos.at(-1)?.[0], 'claude:salio');
});

test('si después de esperar no se puede salir, se dice: la persona ya anda en otra cosa', async () => {
  const { compu, salirClaude, revisarCambio, cambiaDeCuenta } = aqui({ asistente: true });
  await salirClaude('esperar');
  Object.assign(compu, { trabaja: {}, sale: false });
  await revisarCambio();
  assert.equal(cambiaDeCuenta(), false);
  const [canal, dicho] = compu.avisos.at(-1)!;
  assert.deepEqual([canal, dicho?.estado], ['claude:cambio', 'conectada']);
  assert.match(dicho?.aviso ?? '', /^No se pudo salir de la cuenta/);
});

test('al detener, la fila se detiene antes que los papeles; si no se puede salir, todo sigue', async () => {
  const { compu, salirClaude, cambiaDeCuenta } = aqui({
    corridas: [{ papel: 'Caja' }, { papel: 'Bancos' }],
  });
  compu.sale = false;
  const [una, otra] = await Promise.all([salirClaude('detener'), salirClaude('detener')]);
  assert.deepEqual(una, {
    error: 'No se pudo salir de la cuenta de Claude: vuelve a intentarlo.',
  });
  assert.equal(otra, una, 'dos clics salen una sola vez');
  assert.equal(compu.alDetener?.boton, null, 'ya no hay qué dejar de esperar');
  assert.deepEqual(compu.pasos, [
    'compu (detenida)',
    'asistentes (detenida)',
    'detener (detenida)',
    'cierra (detenida)',
    'sale (detenida)',
    'compu',
  ]);
  assert.equal(cambiaDeCuenta(), false);
  assert.equal(compu.avisos.at(-1)?.[1]?.estado, 'conectada');
});

test('si los papeles no se pudieron detener, no se sale de la cuenta con que corren', async () => {
  const { compu, salirClaude } = aqui({ corridas: [{ papel: 'Caja' }] });
  compu.detiene = false;
  assert.ok('error' in (await salirClaude('detener')));
  assert.equal(
    compu.pasos.some(paso => paso.startsWith('sale')),
    false,
  );
});

test('de la cuenta de la terminal no se sale, y tampoco se detiene nada', async () => {
  const { compu, salirClaude } = aqui({ corridas: [{ papel: 'Caja' }] });
  compu.deLaTerminal = true;
  const dicho = await salirClaude('detener');
  assert.ok(
    'error' in dicho && dicho.error.startsWith('Esta compu usa la cuenta de Claude de la terminal'),
  );
  assert.deepEqual(compu.pasos, []);
});

test('al detener, lo que esperaba a que el asistente acabara regresa a la persona', async () => {
  const trabajo = carpetaPasajera();
  mkdirSync(join(trabajo, '_control'));
  const enviados: unknown[] = [];
  let suya!: ParaCrear;
  const asistentes = new Sesiones({
    maximo: 1,
    alTerminar: () => true,
    chat: { traer: async () => {}, leer: () => [], anotar: () => null, contexto: () => null },
    crear: async (_, para) => {
      suya = para;
      return {
        espera: prepararEspera(join(trabajo, 'espera')),
        escucha: true,
        abrir: async () => {},
        enviar: contenido => enviados.push(contenido) > 0,
        detener: () => para.alEvento({ type: 'result', terminal_reason: 'aborted_streaming' }),
        cerrar: () => setImmediate(() => para.alTerminar(0, '')),
        matar() {},
      };
    },
  });
  asistentes.mirar(trabajo);
  await asistentes.abrir(trabajo);
  suya.alEvento({ type: 'system', subtype: 'init' });
  const mensaje = { id: nuevoId(), contenido: 'Y la nómina', visible: 'Y la nómina' };
  assert.deepEqual(await asistentes.esperar(trabajo, mensaje), { espera: true });
  const { respuestas } = crearClaude({
    estado: crearEstado(),
    datos: trabajo,
    escritorio: {},
    sistema: { entorno: {} },
    entorno: () => ({ CLAUDE_CONFIG_DIR: trabajo }),
    programa: async () => ({ codigo: 0, salida: '' }),
    fila: {
      escribirCompu: async () => {},
      papelesQueCorren: async () => [],
      leerEstadoClaude: async () => null,
      planElegidoParaVer: async () => null,
    },
    carpeta: { rechazoLaCuenta: async () => false },
    sesiones: { asistentes, dejarAMedias() {} },
    platicas: { contesta: () => false, cerrarPlaticas() {} },
    tambien: () => ({}),
  } as unknown as PiezasDeClaude);
  await respuestas.salirClaude('detener');
  assert.deepEqual([enviados, (await asistentes.caja(trabajo)).texto], [[], 'Y la nómina']);
});
