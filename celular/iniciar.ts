// La página del celular: abre cerrada, se abre con el bloqueo del celular, y se cierra sola.
import { poner as ponerIconos } from '../app/cimientos/piezas/renderer/iconos/iconos.ts';
import { $ } from '../app/cimientos/piezas/renderer/nodo.ts';
import { alDia } from '../app/distancia/copias/comun/al_dia.ts';
import { pintarCielo, seguirLaHora } from './marco/cielo.ts';
import { alVolver, donde, mostrar, prepararPantallas } from './marco/pantallas.ts';
import { deEjemplo, type RegistroDeEjemplo } from './nube/de_ejemplo.ts';
import { deLaNube, SinAcceso } from './nube/de_la_nube.ts';
import { abrirBloqueo } from './nube/emparejar.ts';
import { type Emparejado, leer } from './nube/guardado.ts';
import {
  alDiaLaAbierta,
  pintarAuditoria,
  prepararAuditoria,
  verAuditoria,
} from './pantallas/auditoria.ts';
import { cerrar, cerrarSola, olvidarLoLeido, prepararBloqueo } from './pantallas/bloqueo.ts';
import { prepararDecidir } from './pantallas/decidir.ts';
import { traerMias, verDecisiones } from './pantallas/decisiones.ts';
import { prepararEscanear } from './pantallas/escanear.ts';
import {
  pintarEstadoAvisos,
  prepararEsteCelular,
  verApariencia,
  verCelular,
} from './pantallas/este_celular.ts';
import { inicio, prepararInicio } from './pantallas/inicio.ts';
import { elOrigen, memoria } from './pantallas/memoria.ts';
import { prepararNotas } from './pantallas/nota.ts';
import { traerLista, verTodas } from './pantallas/todas.ts';

pintarCielo();
seguirLaHora();
ponerIconos(document);
for (const preparar of [prepararPantallas, prepararInicio, prepararBloqueo, prepararAuditoria])
  preparar();
for (const preparar of [prepararDecidir, prepararNotas, prepararEsteCelular]) preparar();

const CADA = 60_000;

/** Ya se dijo en la pantalla. */
const noEntra = (error: unknown) => {
  if (!(error instanceof SinAcceso)) throw error;
};

const IR = { todas: verTodas, decisiones: verDecisiones, celular: verCelular };
$('#pestanas')!.addEventListener('click', e => {
  const { ir } = (e.target as Element).closest<HTMLElement>('[data-ir]')?.dataset ?? {};
  if (ir) IR[ir as keyof typeof IR]();
});
alVolver('auditoria', pintarAuditoria);

async function entrar(): Promise<void> {
  // Con poca señal se empieza por lo que ya está aquí.
  memoria.vistas = await elOrigen().guardada();
  const alDia = Promise.all([traerLista(), traerMias()]);
  if (!memoria.vistas) await alDia;
  verTodas();
  await alDia;
}

/** Con el bloqueo de este celular, y con las llaves que recibió al emparejarse. */
function abrirCon(emparejado: Emparejado): void {
  const alPerderlo = (frase: string) => {
    memoria.origen = null;
    olvidarLoLeido();
    inicio(frase);
  };
  const origen = deLaNube(emparejado, alPerderlo);
  // Los avisos los manda la nube del despacho, y ésta todavía no.
  pintarEstadoAvisos('no_hay');
  cerrar(async () => {
    await abrirBloqueo(emparejado.bloqueo);
    memoria.origen = origen;
    await entrar();
  });
}

/** Mientras se ve, se pone al día sola; lo que la persona tiene a medias no se toca. */
async function ponerAlDia(): Promise<void> {
  const abierta = memoria.vistas && !document.hidden;
  if (!abierta || document.querySelector('.pregunta-antes:not([hidden])')) return;
  if (donde() === 'auditoria') await alDiaLaAbierta();
  else await traerLista();
  await traerMias();
}

const varemoCelular = {
  ...{ memoria, mostrar, inicio, pintarEstadoAvisos, alDiaLaAbierta },
  ...{ verTodas, verAuditoria, verDecisiones, verCelular, verApariencia },
};

const ejemplo = new URLSearchParams(location.search).has('ejemplo');
if (ejemplo) {
  // Con qué la maneja quien la fotografía.
  Object.assign(globalThis, {
    varemoCelular,
    VaremoDatos: { alDia: (hora: string, ahora: string) => alDia(hora, Date.parse(ahora)) },
    async varemoEjemplo(registro: RegistroDeEjemplo) {
      memoria.origen = deEjemplo(registro);
      memoria.recien = [];
      pintarEstadoAvisos('apagados');
      $('#avisos-interruptor')!.onclick = e => {
        const prendidos = (e.currentTarget as HTMLElement).ariaChecked === 'true';
        pintarEstadoAvisos(prendidos ? 'apagados' : 'prendidos');
      };
      if (registro.cerrado) cerrar(entrar);
      else await entrar();
    },
  });
  inicio();
} else void arrancar();

async function arrancar(): Promise<void> {
  cerrarSola();
  prepararEscanear(abrirCon);
  const suyo = await leer('emparejado', 'yo').catch(() => undefined);
  if (suyo) abrirCon(suyo);
  else inicio();
  const enCamino = () => void ponerAlDia().catch(noEntra);
  setInterval(enCamino, CADA);
  addEventListener('online', enCamino);
  await navigator.serviceWorker?.register('sin_red.js').catch(() => {});
}
