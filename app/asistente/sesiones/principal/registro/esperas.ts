// Lo que la persona escribe mientras el asistente trabaja: espera a que él acabe su paso y lo lea, se
// manda en otro turno o regresa a ella. Siempre acaba en uno solo de esos lugares.
import { deAgente, type SessionEvent } from '../../comun/eventos.ts';
import { nadieLee } from '../../comun/fallas.ts';
import type { Apuntes } from '../mensajes/apuntes.ts';
import { leidos, type MensajeEnEspera, poner, quitar, soltar } from '../mensajes/espera.ts';
import type { SessionEntry } from './entrada.ts';

export class Esperas {
  /** Los que ya llegaron aquí, aunque ya no esperen. */
  private readonly llegaron = new Set<string>();
  /** Los que la persona quitó antes, mientras se copiaban sus archivos. */
  private readonly quitados = new Set<string>();

  constructor(
    private readonly apuntes: Apuntes,
    private readonly ahora: () => number,
  ) {}

  /** Contesta si espera, si hay que mandarlo de una vez o si la persona ya lo había quitado. */
  async poner(
    entrada: SessionEntry,
    mensaje: MensajeEnEspera,
  ): Promise<'espera' | 'manda' | 'quitado'> {
    const { sesion, espera, trabajo } = entrada;
    const { id, contenido } = mensaje;
    // La misma petición otra vez no es otro mensaje.
    if (espera.has(id)) return espera.get(id)!.contenido === contenido ? 'espera' : 'manda';
    // Antes de que el asistente lo pueda leer, está a salvo.
    const aSalvo = entrada.ocupada && (await this.apuntes.resguardar(trabajo, mensaje));
    if (this.quitados.delete(id)) return 'quitado';
    this.llegaron.add(id);
    const puesto =
      aSalvo &&
      // Mientras tanto pudo acabar el turno, y ya nadie lo recogería.
      entrada.ocupada &&
      !entrada.cerrando &&
      poner(sesion?.espera ?? null, mensaje, new Date(this.ahora()));
    if (!puesto) return 'manda';
    espera.set(id, mensaje);
    return 'espera';
  }

  /** La persona lo quiere de vuelta; false si el asistente ya lo leyó. */
  quitar(entrada: SessionEntry | null, id: string): boolean {
    if (!this.llegaron.has(id)) {
      this.quitados.add(id);
      return true;
    }
    const mensaje = entrada?.espera.get(id);
    if (!entrada || !mensaje) return false;
    if (!entrada.salio && !quitar(entrada.sesion?.espera ?? null, id)) return false;
    entrada.espera.delete(id);
    this.apuntes.devolver(entrada.trabajo, mensaje);
    return true;
  }

  /** Cuenta lo que ya leyó; al acabar el turno, manda en uno nuevo lo que siga en espera. */
  revisar(entrada: SessionEntry, ev: SessionEvent): SessionEvent {
    const { sesion, espera } = entrada;
    if (!sesion || espera.size === 0 || deAgente(ev)) return ev;
    if (!['user', 'assistant', 'result'].includes(ev.type)) return ev;
    const yaLeidos = this.anotarLeidos(entrada);
    const seAcabo = ev.type === 'result' && !entrada.cerrando;
    if (seAcabo && nadieLee(entrada.falla)) {
      const devueltos = [...espera.keys()].filter(id => this.quitar(entrada, id));
      return { ...ev, varemo_leidos: yaLeidos, varemo_devueltos: devueltos };
    }
    const soltados = seAcabo && !entrada.cede ? this.soltar(entrada) : [];
    return {
      ...ev,
      ...(yaLeidos.length > 0 && { varemo_leidos: yaLeidos }),
      ...(soltados.length > 0 && { varemo_soltados: soltados }),
    };
  }

  /** Los manda en otro turno; contesta cuáles. */
  soltar(entrada: SessionEntry): string[] {
    const { sesion, espera } = entrada;
    const soltados: string[] = [];
    // Los archivos de uno pueden tardar en copiarse: salen en el orden en que se escribieron.
    for (const [id, mensaje] of [...espera].sort(([una], [otra]) => (una < otra ? -1 : 1))) {
      // Con el disco lleno no se puede mover, pero sí quitar: lo que importa es que ya es nuestro.
      const nuestro = sesion?.escucha && (soltar(sesion.espera, id) || quitar(sesion.espera, id));
      if (!nuestro) continue;
      this.decir(entrada, id);
      sesion.enviar(mensaje.contenido);
      soltados.push(id);
    }
    if (soltados.length > 0) entrada.ocupada = true;
    return soltados;
  }

  /** Su proceso acabó y su carpeta todavía está: aquí se decide, de una vez, qué alcanzó a leer. */
  alSalir(entrada: SessionEntry): void {
    const { sesion, espera } = entrada;
    for (const id of espera.keys()) quitar(sesion?.espera ?? null, id);
    entrada.leidosAlFinal = this.anotarLeidos(entrada);
    entrada.salio = true;
  }

  /** Lo que nadie leyó regresa a la persona o, si no lo espera, queda en el chat. */
  acabar({ trabajo, espera }: SessionEntry, regresa: boolean): void {
    for (const mensaje of espera.values())
      if (regresa) this.apuntes.devolver(trabajo, mensaje);
      else this.apuntes.decir(trabajo, mensaje);
    espera.clear();
  }

  private anotarLeidos(entrada: SessionEntry): string[] {
    const ids = leidos(entrada.sesion?.espera ?? null, [...entrada.espera.keys()]);
    for (const id of ids) this.decir(entrada, id);
    return ids;
  }

  private decir({ trabajo, espera }: SessionEntry, id: string): void {
    this.apuntes.decir(trabajo, espera.get(id)!);
    espera.delete(id);
  }
}
