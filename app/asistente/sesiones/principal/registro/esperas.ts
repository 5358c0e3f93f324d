// Lo que la persona escribe mientras el asistente trabaja: espera a que él acabe su paso y lo lea, se
// manda en otro turno o regresa a ella. Siempre acaba en uno solo de esos lugares.
import { deAgente, type SessionEvent } from '../../comun/eventos.ts';
import type { Apuntes } from '../mensajes/apuntes.ts';
import { leidos, type MensajeEnEspera, poner, quitar, soltar } from '../mensajes/espera.ts';
import type { SessionEntry } from './entrada.ts';

export class Esperas {
  constructor(
    private readonly apuntes: Apuntes,
    private readonly ahora: () => number,
  ) {}

  /** Contesta si espera; si no, hay que mandarlo de una vez. */
  async poner(entrada: SessionEntry, mensaje: MensajeEnEspera): Promise<boolean> {
    const { sesion, espera, trabajo } = entrada;
    const { id, contenido } = mensaje;
    // La misma petición otra vez no es otro mensaje.
    if (espera.has(id)) return espera.get(id)!.contenido === contenido;
    const puesto =
      entrada.ocupada &&
      // Antes de que el asistente lo pueda leer, está a salvo.
      (await this.apuntes.resguardar(trabajo, mensaje)) &&
      // Mientras tanto pudo acabar el turno, y ya nadie lo recogería.
      entrada.ocupada &&
      !entrada.cerrando &&
      poner(sesion?.espera ?? null, mensaje, new Date(this.ahora()));
    if (puesto) espera.set(id, mensaje);
    return puesto;
  }

  /** La persona lo quiere de vuelta; false si el asistente ya lo leyó. */
  quitar({ trabajo, sesion, espera }: SessionEntry, id: string): boolean {
    const mensaje = espera.get(id);
    if (!mensaje || !quitar(sesion?.espera ?? null, id)) return false;
    espera.delete(id);
    this.apuntes.devolver(trabajo, mensaje);
    return true;
  }

  /** Cuenta lo que ya leyó; al acabar el turno, manda en uno nuevo lo que siga en espera. */
  revisar(entrada: SessionEntry, ev: SessionEvent): SessionEvent {
    const { sesion, espera } = entrada;
    if (!sesion || espera.size === 0 || deAgente(ev)) return ev;
    if (!['user', 'assistant', 'result'].includes(ev.type)) return ev;
    const yaLeidos = this.anotarLeidos(entrada);
    const soltados: string[] = [];
    if (ev.type === 'result' && !entrada.cerrando)
      // Los archivos de uno pueden tardar en copiarse: salen en el orden en que se escribieron.
      for (const [id, mensaje] of [...espera].sort(([una], [otra]) => (una < otra ? -1 : 1))) {
        // Con el disco lleno no se puede mover, pero sí quitar: lo que importa es que ya es nuestro.
        const nuestro = sesion.escucha && (soltar(sesion.espera, id) || quitar(sesion.espera, id));
        if (!nuestro) continue;
        this.decir(entrada, id);
        sesion.enviar(mensaje.contenido);
        soltados.push(id);
      }
    if (soltados.length > 0) entrada.ocupada = true;
    return {
      ...ev,
      ...(yaLeidos.length > 0 && { varemo_leidos: yaLeidos }),
      ...(soltados.length > 0 && { varemo_soltados: soltados }),
    };
  }

  /** Su proceso acabó y su carpeta todavía está: aquí se decide, de una vez, qué alcanzó a leer. */
  alSalir(entrada: SessionEntry): void {
    const { sesion, espera } = entrada;
    for (const id of espera.keys()) quitar(sesion?.espera ?? null, id);
    entrada.leidosAlFinal = this.anotarLeidos(entrada);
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
