import assert from 'node:assert/strict';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { paciencia } from '../escritorio/paciencia.mjs';
import { PYTHON, programa } from '../plugin/de-prueba.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from './cimientos/puente/comun/trabajo.ts';
import { abrirAplicacion } from './de-prueba.ts';
import { compusDelEquipo, INVENTAR } from './equipo/de-prueba.ts';
import { type Ejemplo, PETICIONES, type Peticion } from './peticiones-de-prueba.ts';

/** Así contesta un programa al que se le pidió mal, o que se rompió. */
const MAL_PEDIDO = /no conoce la opción|le falta su valor|Dile qué hacer|Algo falló en esta parte/;

/**
 * El Python de esa compu, que además apunta qué se le pidió a cada programa y qué contestó. Lo demás que abre, como al
 * asistente, sigue oyendo: de eso no se apunta nada.
 */
const apuntador = (apuntes: string) => `#!/bin/sh
case "$1" in */plugin/programas/*) ;; *) exec "${PYTHON}" "$@";; esac
suyo=$(mktemp -d "${apuntes}/XXXXXXXX")
printf '%s\\0' "$@" > "$suyo/pide"
cat > "$suyo/entra"
{ "${PYTHON}" "$@" < "$suyo/entra"; echo $? > "$suyo/codigo"; } | tee "$suyo/dice"
touch "$suyo/acabo"
exit "$(cat "$suyo/codigo")"
`;

interface Corrida {
  programa: string;
  /** Con su valor pegado a cada opción. */
  args: string[];
  dice: string;
}

function leerCorrida(suya: string): Corrida | null {
  if (!existsSync(join(suya, 'acabo'))) return null;
  const leer = (cual: string) => readFileSync(join(suya, cual), 'utf8');
  const [ruta, ...pide] = leer('pide').split('\0').slice(0, -1);
  // Lo que decide una persona empieza con su presentación.
  const entra = leer('entra').replace(/^varemo-persona .*\n/, '');
  const todos: string[] = pide.flatMap(arg =>
    arg === '--por-la-entrada' ? JSON.parse(entra.split('\n')[0]!) : arg,
  );
  const args: string[] = [];
  for (const arg of todos) {
    const antes = args.at(-1);
    if (antes?.startsWith('--') && !antes.includes('=') && !arg.startsWith('--'))
      args.push(`${args.pop()}=${arg}`);
    else args.push(arg);
  }
  return { programa: ruta!.split('/').at(-1)!, args, dice: leer('dice').trim() };
}

const dicho = ({ programa, args }: Corrida) => `${programa} ${args.join(' ').slice(0, 300)}`;

/** `pide` es como «respuestas.py descartar --id=R2»: lo demás que lleve no importa. */
function esLaQuePide({ programa, args }: Corrida, pide: string): boolean {
  const [nombre, ...suyas] = pide.split(' ');
  const accion = suyas[0]!.startsWith('--') ? args[0] : suyas.shift();
  const lleva = (una: string) => args.some(arg => arg === una || arg.startsWith(`${una}=`));
  return programa === nombre && args[0] === accion && suyas.every(lleva);
}

/** Lo que dijo al negarse; vacío si lo hizo. */
function negativa({ dice }: Corrida): string {
  const ultimo = dice.split('\n').at(-1)!;
  return ultimo.startsWith('{') ? String(JSON.parse(ultimo).error ?? '') : '';
}

// Rosa es la titular de un despacho; Ana lleva en su compu la otra auditoría.
test('cada petición de la página corre su programa, con una acción y unas opciones que él conoce', async t => {
  const { nube, mandarSuCopia } = await compusDelEquipo(t, { ana: 'encargada' });
  await mandarSuCopia('ana', INVENTAR);
  const casa = carpetaPasajera();
  const [apuntes, guardados] = [join(casa, 'apuntes'), join(casa, 'guardados')];
  for (const una of [apuntes, guardados, join(casa, '.varemo'), join(casa, 'datos')])
    mkdirSync(una, { recursive: true });
  copyFileSync(nube.config, join(casa, '.varemo', 'nube.json'));
  const carpeta: string = programa('auditoria_ejemplo.py', ['crear', '--base', casa]).dicho.trabajo;
  // Sin sus marcas es como las de verdad: también sale a la nube.
  const suAlta = join(carpeta, '_control', 'alta.json');
  const { ejemplo: _, prueba: __, ...alta } = JSON.parse(readFileSync(suAlta, 'utf8'));
  writeFileSync(suAlta, JSON.stringify(alta));
  const registro = { actual: carpeta, recientes: [carpeta] };
  writeFileSync(join(casa, 'datos', 'auditorias.json'), JSON.stringify(registro));
  // La revisión de hoy ya le tocaba.
  const rutina = { modo: 'sola', hora: '00:00', dias: [0, 1, 2, 3, 4, 5, 6] };
  writeFileSync(join(casa, 'datos', 'rutina.json'), JSON.stringify(rutina));
  const python = join(casa, 'python3');
  writeFileSync(python, apuntador(apuntes), { mode: 0o755 });
  const entorno = { VAREMO_NUBE_URL: nube.direccion, VAREMO_PYTHON: python };
  const { cerrar, escogera, hasta, ver } = await abrirAplicacion(casa, entorno);
  t.after(cerrar);

  const acabaron = new Map<string, Corrida>();
  /** Las que ya acabaron, en ese orden. */
  function corridas(): Corrida[] {
    for (const una of readdirSync(apuntes)) {
      const suya = acabaron.has(una) ? null : leerCorrida(join(apuntes, una));
      if (suya) acabaron.set(una, suya);
    }
    return [...acabaron.values()];
  }

  const [ejercicio] = Object.keys(alta.ejercicios) as [string];
  const trabajo = comoTrabajo(carpeta, ejercicio);
  const pide: Ejemplo['pide'] = (cual, ...con) => {
    const args = con.map(uno => JSON.stringify(uno) ?? 'undefined');
    return ver(`varemo.${cual}(${args})`) as never;
  };
  const panel = ['calidad', 'evidencia', 'contraEquipo', 'pendientes', 'auditable'];
  await hasta(`varemo.visor().then(suyo => ${panel.map(una => `suyo?.${una}`).join(' && ')})`);
  const e: Ejemplo = {
    trabajo,
    yo: { trabajo, quien: 'Rosa Peña' },
    enSuAno: { trabajo, ejercicio },
    visor: (await pide('visor'))!,
    copia: (await ver(
      `varemo.vistas({ forzar: true }).then(({ filas: [una] }) => varemo.abrirVista(una))`,
    ))!,
    casa,
    guardados,
    dio: {},
    pide,
    correr: (cual, ...args) =>
      assert.equal(programa(cual, args, { cwd: carpeta }).falla, null, cual),
  };

  async function mandar(cual: Peticion): Promise<string | null> {
    const fila = PETICIONES[cual];
    if (typeof fila === 'string')
      return fila.endsWith('.test.ts') && !existsSync(fila) ? `no hay ${fila}` : null;
    const [corre, manda, { antes, escoge, insiste, niega } = {}] = fila;
    // Quien pide lo que ya corría espera lo mismo.
    const antesDeEsta = manda && !insiste ? corridas().length : 0;
    if (manda) {
      escogera(...(escoge?.(e) ?? [guardados]));
      await antes?.(e);
      e.visor = (await pide('visor')) ?? e.visor;
      e.dio[cual] = await pide(cual, ...(manda(e) as never));
    }
    const programas = corre.split(', ');
    const suyas = () => corridas().slice(antesDeEsta);
    const hallar = (uno: string) => suyas().find(suya => esLaQuePide(suya, uno));
    const faltan = () => programas.filter(uno => !hallar(uno));
    // A las que les toca más tarde, les toca a más tardar en un minuto.
    const espera = paciencia(manda && !insiste ? 5000 : 90_000);
    for (const desde = Date.now(); faltan().length > 0; await pausa(50)) {
      if (insiste) await pide(cual, ...(manda!(e) as never));
      if (Date.now() - desde > espera) {
        const nombres = programas.map(uno => uno.split(' ')[0]);
        const hubo = suyas().filter(({ programa }) => nombres.includes(programa));
        const contesto = JSON.stringify(e.dio[cual])?.slice(0, 300);
        return `no corrió «${faltan().join('», «')}», sino «${hubo.map(dicho).join('», «')}»; contestó ${contesto}`;
      }
    }
    const suya = hallar(programas.at(-1)!)!;
    const dice = negativa(suya);
    return (niega ? dice.includes(niega) : dice === '') ? null : `${dicho(suya)}: ${dice}`;
  }
  const fallas: string[] = [];
  for (const cual of Object.keys(PETICIONES) as Peticion[]) {
    const falla = await mandar(cual).catch(String);
    if (falla) fallas.push(`${cual}: ${falla}`);
  }
  // También lo que la aplicación corre sola.
  for (const suya of corridas()) {
    const dice = negativa(suya);
    if (MAL_PEDIDO.test(dice)) fallas.push(`${dicho(suya)}: ${dice}`);
  }
  if (fallas.length > 0) assert.fail(fallas.join('\n'));
});
