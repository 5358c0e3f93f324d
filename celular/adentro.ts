// Lo que hay después del bloqueo: las auditorías, lo que se decide de ellas y este celular.
import { $ } from '../app/cimientos/piezas/renderer/nodo.ts';
import { alDia } from '../app/distancia/copias/comun/al_dia.ts';
import { alVolver, donde, mostrar, viene } from './marco/pantallas.ts';
import { sePregunta } from './marco/piezas.ts';
import { deEjemplo, type RegistroDeEjemplo } from './nube/de_ejemplo.ts';
import { deLaNube } from './nube/de_la_nube.ts';
import { abrirBloqueo } from './nube/emparejar.ts';
import type { Emparejado } from './nube/guardado.ts';
import { SinAcceso } from './nube/hablar.ts';
import {
  alDiaLaAbierta,
  pintarAuditoria,
  prepararAuditoria,
  verAuditoria,
} from './pantallas/auditoria.ts';
import { alOlvidar, cerrar, cerrarSola, olvidarLoLeido } from './pantallas/bloqueo.ts';
import { prepararDecidir, retomarLoEscrito } from './pantallas/decidir.ts';
import { pintarDecisiones, traerMias, verDecisiones } from './pantallas/decisiones.ts';
import { prepararEscanear } from './pantallas/escanear.ts';
import {
  pintarEstadoAvisos,
  prepararEsteCelular,
  verApariencia,
  verCelular,
} from './pantallas/este_celular.ts';
import { inicio } from './pantallas/inicio.ts';
import { elOrigen, memoria, vaciar } from './pantallas/memoria.ts';
import { prepararNotas } from './pantallas/nota.ts';
import { prepararPapel } from './pantallas/papel.ts';
import { pintarTodas, traerLista, verTodas } from './pantallas/todas.ts';

export { escanear } from './pantallas/escanear.ts';

const CADA = 60_000;

for (const preparar of [prepararAuditoria, prepararDecidir, prepararNotas]) preparar();
for (const preparar of [prepararPapel, prepararEsteCelular]) preparar();
prepararEscanear(suyo => cerrar(() => entrarCon(suyo)));
alOlvidar(vaciar);
alVolver('auditoria', pintarAuditoria);
alVolver('todas', pintarTodas);
alVolver('decisiones', pintarDecisiones);

const IR = { todas: verTodas, decisiones: verDecisiones, celular: verCelular };
$('#pestanas')!.addEventListener('click', e => {
  const { ir } = (e.target as Element).closest<HTMLElement>('[data-ir]')?.dataset ?? {};
  if (ir) IR[ir as keyof typeof IR]();
});

async function entrar(): Promise<void> {
  // Con poca señal se empieza por lo que ya está aquí.
  const { guardada, miasGuardadas } = elOrigen();
  const [vistas, mias] = await Promise.all([guardada(), miasGuardadas(), retomarLoEscrito()]);
  Object.assign(memoria, { vistas, mias });
  const alDia = Promise.all([traerLista({ sola: true }), traerMias()]);
  if (!memoria.vistas) await alDia;
  verTodas();
  await alDia;
  // Lo que decidió en otra parte pudo llegar después que la lista.
  if (donde() === 'todas' && !sePregunta()) pintarTodas();
}

/** Ya se dijo en la pantalla. */
const noEntra = (error: unknown) => {
  if (!(error instanceof SinAcceso)) throw error;
};

/** Mientras se ve, se pone al día sola; lo que la persona tiene a medias no se toca. */
async function ponerAlDia(): Promise<void> {
  const abierta = memoria.vistas && !document.hidden;
  if (!abierta || sePregunta()) return;
  // Antes de pintar: lo que decidió en otra parte ya no se le pide aquí.
  await traerMias();
  // Con poca señal tarda, y mientras pudo picar algo.
  if (sePregunta()) return;
  if (viene('auditoria')) await alDiaLaAbierta();
  else await traerLista({ sola: true });
}

let sigue = false;
function seguirAlDia(): void {
  if (sigue) return;
  sigue = true;
  const enCamino = () => void ponerAlDia().catch(noEntra);
  setInterval(enCamino, CADA);
  addEventListener('online', enCamino);
  cerrarSola();
}

function yaNoEntra(frase: string): void {
  olvidarLoLeido();
  inicio(frase);
}

/** Con el bloqueo de este celular, y con las llaves que recibió al emparejarse. */
export async function entrarCon(emparejado: Emparejado): Promise<void> {
  await abrirBloqueo(emparejado.bloqueo);
  memoria.origen = deLaNube(emparejado, yaNoEntra);
  seguirAlDia();
  await entrar().catch(noEntra);
}

export async function conEjemplo(registro: RegistroDeEjemplo): Promise<void> {
  Object.assign(globalThis, {
    varemoCelular: {
      memoria,
      mostrar,
      inicio,
      pintarEstadoAvisos,
      alDiaLaAbierta,
      ponerAlDia,
      verTodas,
      verAuditoria,
      verDecisiones,
      verCelular,
      verApariencia,
    },
    VaremoDatos: { alDia: (hora: string, ahora: string) => alDia(hora, Date.parse(ahora)) },
  });
  const origen = deEjemplo(registro);
  const abrir = () => {
    Object.assign(memoria, { origen, recien: [] });
    return entrar();
  };
  if (registro.cerrado) cerrar(abrir);
  else await abrir();
}
