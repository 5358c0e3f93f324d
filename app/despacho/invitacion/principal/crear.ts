// Esta compu entra a un despacho: la invitación se cambia por un acceso, y queda en `nube.json`.
import { createHash, randomBytes } from 'node:crypto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { hostname } from 'node:os';
import { dirname } from 'node:path';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import { sacarCodigo } from '../../../cimientos/nube/comun/invitacion.ts';
import { nombreLimpio } from '../../../cimientos/nube/comun/palabras.ts';
import { partes } from '../../../cimientos/nube/principal/config.ts';
import { compuQueSigue, leer } from '../../../cimientos/nube/principal/cuenta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { leerJson } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { invitacion as tabla } from '../comun/puente.ts';
import { type Conectado, conectar, SIN_CONEXION } from './canje.ts';

interface Piezas {
  nube: Pick<
    Nube,
    'archivoNube' | 'configNube' | 'escribirConfig' | 'urlNube' | 'olvidarCuenta' | 'ultimoYo'
  >;
  linux: Pick<Linux, 'activo' | 'revisar'>;
  /** Aquí ya no trabaja quien trabajaba: lo que falte de salir a su nombre no sale al de otra persona. */
  alCambiarDePersona: () => unknown;
  /** Cómo se llaman las que hay en esta compu: las ve el despacho al que entra. */
  auditoriasDeAqui: () => Promise<string[]>;
  /** Ya es de otro despacho: quien firmaba lo que hay en esta compu no es de él. */
  alCambiarDeDespacho: () => unknown;
  /** Ya es del despacho. */
  alEntrar: () => unknown;
}

const YA_ES = 'Esta compu ya está conectada a un despacho.';
const SIN_LINUX =
  'Primero prepara tu compu: tu acceso al despacho se guarda en Linux, y todavía no está listo.';

const DEL_DUENO = 0o600;

/** Los números que esta compu tuvo en su despacho: por ellos le llega lo que sus compañeros le dejaron a cada uno. */
function numerosDeAntes(antes: Record<string, unknown> | null, compu: string): string[] {
  const suyos = [...textos(antes?.antes), ...textos([antes?.compu])];
  return [...new Set(suyos)].filter(uno => uno !== compu);
}

/** Por qué no se guardó. La invitación sigue sirviendo: el acceso que dio espera en esta compu. */
function noSeGuardo(error: unknown): string {
  const { code } = error as NodeJS.ErrnoException;
  const porque =
    code === 'ENOSPC' || code === 'EDQUOT'
      ? 'tu compu ya no tiene lugar en el disco. Libera espacio'
      : 'tu compu no dejó guardarlo. Revisa los permisos de tu carpeta personal';
  return `No se pudo guardar tu acceso al despacho: ${porque} y pica “Conectar” otra vez; tu invitación sigue sirviendo.`;
}

export function crearInvitacion(piezas: Piezas): Respuestas<typeof tabla> {
  const { nube, linux } = piezas;
  /** El acceso que dio la última invitación, hasta que queda guardado. */
  let espera: { de: string; dio: Conectado } | null = null;

  /** Si el acceso no se va a poder guardar, la invitación no se gasta. */
  async function probarElLugar(archivo: string): Promise<void> {
    const prueba = `${archivo}.${process.pid}.prueba`;
    await mkdir(dirname(archivo), { recursive: true, mode: 0o700 });
    try {
      await writeFile(prueba, ' '.repeat(4096), { mode: DEL_DUENO, flush: true });
    } finally {
      await rm(prueba, { force: true });
    }
  }

  async function canjear(pegado: string): Promise<Conectado | { error: string }> {
    const de = sacarCodigo(pegado);
    if (espera?.de === de) return espera.dio;
    // El mismo en esta compu, aunque la aplicación se cierre antes de guardar lo que le contestaron.
    const envio = createHash('sha256')
      .update([partes(de)[0], hostname(), nube.archivoNube()].join('\n'))
      .digest('hex')
      .slice(0, 12);
    const dio = await conectar({ url: nube.urlNube(), invitacion: pegado, envio });
    if ('licencia' in dio) espera = { de, dio };
    return dio;
  }

  return {
    async conectarDespacho(dicho, conTodo) {
      const pegado = String(dicho ?? '');
      if (linux.activo() && !(await linux.revisar())) return { error: SIN_LINUX };
      const yaHay = await nube.configNube();
      const { sinAcceso, error } = yaHay ? await leer(yaHay) : { sinAcceso: true };
      // Sin que la nube diga que perdió el acceso, una compu no cambia de despacho. A quien ya se le dijo que lo
      // perdió, y ahora no hay cómo comprobarlo, no se le dice que está conectado.
      if (!sinAcceso) return { error: error && !nube.ultimoYo() ? SIN_CONEXION : YA_ES };
      const archivo = nube.archivoNube();
      const leido = await leerJson(archivo);
      const antes = esRegistro(leido) ? leido : null;
      try {
        if (!linux.activo()) await probarElLugar(archivo);
      } catch (error) {
        return { error: noSeGuardo(error) };
      }

      const dio = await canjear(pegado);
      if ('error' in dio) return dio;
      const { licencia, despacho, nombre } = dio;
      const delMismoDespacho = partes(String(antes?.licencia ?? ''))[1] === partes(licencia)[1];
      // Los clientes de un despacho no le llegan a otro sin que alguien lo diga. El acceso espera la respuesta.
      const deOtro =
        antes?.licencia && !delMismoDespacho && conTodo !== true
          ? await piezas.auditoriasDeAqui()
          : [];
      if (deOtro.length > 0) return { despacho, deOtro };
      const url = nube.urlNube();
      const compu =
        (await compuQueSigue(antes, { url: url.replace(/\/+$/, ''), licencia })) ??
        randomBytes(16).toString('hex');
      const esLaMisma = delMismoDespacho && nombreLimpio(antes?.persona) === nombreLimpio(nombre);
      const deAntes = delMismoDespacho ? numerosDeAntes(antes, compu) : [];
      const config = { url, licencia, compu, ...(deAntes.length > 0 && { antes: deAntes }) };
      try {
        // Antes de que haya con qué mandarlo.
        if (!esLaMisma) await piezas.alCambiarDePersona();
        await nube.escribirConfig(`${JSON.stringify(config, null, 1)}\n`);
      } catch (error) {
        return { error: noSeGuardo(error) };
      }
      espera = null;
      if (antes?.licencia && !delMismoDespacho) await piezas.alCambiarDeDespacho();
      nube.olvidarCuenta();
      piezas.alEntrar();
      return { ok: true, despacho, nombre };
    },
  };
}
