// El proceso principal, de arriba abajo: qué se enciende y en qué orden.
import { tomarTurno } from '../escritorio/turno.ts';
import { version } from '../package.json';
import type { armarCasa } from './casa/principal/casa.ts';
import { factor } from './cimientos/marco/comun/letra.ts';
import { letra } from './cimientos/marco/principal/tema.ts';
import { abrir } from './cimientos/nucleo/principal/abriendo.ts';
import { acabar } from './cimientos/nucleo/principal/acabar.ts';
import { aparte } from './cimientos/nucleo/principal/aparte.ts';
import { crearBase } from './cimientos/nucleo/principal/base.ts';
import { conocer } from './cimientos/nucleo/principal/ejemplo.ts';
import { atraparErrores } from './cimientos/nucleo/principal/errores.ts';
import { prepararFotos } from './cimientos/nucleo/principal/fotografiarse.ts';
import { leerInterruptores } from './cimientos/nucleo/principal/interruptores.ts';
import { crearMarca } from './cimientos/nucleo/principal/marca.ts';
import { MINUTO, SEGUNDO } from './cimientos/nucleo/principal/reloj.ts';
import { crearSalida } from './cimientos/nucleo/principal/salida.ts';
import { enSesionDesde } from './cimientos/programas/principal/sesion_de_windows.ts';

/** También lo sabe `arranque.mjs`. */
const YA_HAY_OTRA = 3;

const interruptores = leerInterruptores(process.env);
const { foto, auditorias: conocidas } = interruptores;

const base = crearBase(interruptores, terminarCon);
const { estado, registro, sistema } = base;

// La prueba de humo no abre nada más: corre junto a la aplicación de quien la hace.
if (interruptores.humo) {
  const { humear } = await import('../photo/humo.ts');
  await humear(interruptores.humo, async () => {
    const [{ deEstaCompu }, { version: versionDeClaude }] = await Promise.all([
      import('../photo/humo_de_la_compu.ts'),
      import('./asistente/sesiones/principal/programa/claude.ts'),
    ]);
    return {
      ...base,
      ...deEstaCompu(base),
      version,
      claude: () => versionDeClaude(base, base.entorno()),
    };
  });
  process.exit(0);
}

/** Se lee mientras enciende la ventana: hasta entonces no hay trabajo que perder ni nada que apagar. */
let casa: ReturnType<typeof armarCasa> | null = null;

const marca = crearMarca({
  ...base,
  version,
  vigila: sistema.instalada && !foto,
  seInstala: () => casa?.actualizador.instalaAlSalir() ?? false,
  enSesionDesde: sistema.plataforma === 'win32' ? () => enSesionDesde(sistema) : undefined,
});
const salida = crearSalida({
  ...base,
  acabar,
  trabajos: () => casa?.dan('trabajo') ?? [],
  alSalir: () => [...(casa?.dan('alSalir').flat() ?? []), base.acabarLoDecidido, marca.cerrar],
});

atraparErrores({ ...base, marca });
// La segunda aplicación trae a la primera al frente y se va.
const turno = await tomarTurno(base.datos, salida.otroInicio, () =>
  base.escritorio.decirSinVentana(
    'Varemo ya está abierto, y a esa ventana no se le puede avisar desde aquí: búscala en la barra de tareas. Si no la ves, reinicia la compu.',
  ),
).catch(() => null);
// A quien abre una versión por primera vez se lo dice: ésa todavía no se probó.
if (turno === false) process.exit(process.connected ? YA_HAY_OTRA : 0);
if (turno === null) {
  terminarCon(
    base.sinDatos() ??
      'Varemo no pudo usar su carpeta de datos: revisa que la compu tenga espacio.',
  );
  // Ya se está cerrando.
  await new Promise(() => {});
}

const abriendo = foto
  ? null
  : abrir({
      ...base,
      zoom: factor(letra({ base }).leerLetra()),
      alCerrar: () => void salida.salir(),
    });
abriendo?.then(
  ({ ventana }) => {
    estado.abriendo = ventana;
  },
  // Si no se pudo abrir, se dice al esperarla.
  () => {},
);

const { armarCasa: armar, arrancar, PUENTE, unRitmo } = await import('./casa/principal/casa.ts');
casa = armar(base, {
  confirmarSalida: salida.confirmarSalida,
  salirYa() {
    estado.saliendo = true;
    void salida.salir();
  },
});
const { dan } = casa;
const alVolver = () => {
  for (const tarea of dan('alEnfocar')) void aparte(tarea, base.anotar);
};
base.escritorio.al('regreso', alVolver);

const fotos = foto && (await prepararFotos({ ...base, ...casa, salida, interruptores }));

await arrancar({
  ...base,
  ...casa,
  tabla: PUENTE,
  abriendo,
  marca,
  salida,
  interruptores,
  limpiezas: dan('limpiezas').flat(),
  ritmo: unRitmo([
    ...dan('ritmo'),
    {
      cada: [
        [5 * SEGUNDO, salida.vigilarDespierta],
        [MINUTO, marca.latido],
      ],
    },
  ]),
  alNacer: ventana => ventana.alEnfocar(alVolver),
  ...(fotos && {
    limpiezas: [() => conocer(registro, conocidas)],
    ritmo: { alAbrir: [[0, fotos.tomar]], cada: [], alDespertar: [] },
    alNacer: fotos.alNacer,
  }),
}).catch(error => terminarCon(error.message));

/** Ya no puede haber ventana. */
function terminarCon(porque: string): void {
  const frase = base.sinEspacio() ?? porque;
  console.error(frase);
  base.escritorio.decirSinVentana(frase);
  process.exitCode = 1;
  estado.saliendo = true;
  void salida.salir();
}

/** Para quien maneja la aplicación desde afuera, como sus pruebas. */
export const ventana = () => estado.ventana;
