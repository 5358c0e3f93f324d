"""La carta para el equipo cuando su auditoría empieza a trabajarse en varias compus: qué carpetas va a ver y qué se le pide."""


def carta(auditoria: str, ejercicio: str, quien: str, legajo: str) -> str:
    de = f" de {auditoria}" if auditoria else ""
    legajo = legajo or (f"Legajo {ejercicio} (Varemo)" if ejercicio else "Legajo (Varemo)")
    return "\n\n".join(
        [
            "Hola, equipo:",
            f"La auditoría{f' {ejercicio}' if ejercicio else ''}{de} ya se trabaja con Varemo en varias compus. "
            "En la carpeta del equipo, en OneDrive, van a ver **tres carpetas suyas**:",
            f"- **{legajo}**: los papeles terminados, cada uno en su rubro. Lo que está en “Por aprobar” todavía no lo "
            "aprueba nadie.\n"
            "- **Varemo (para el equipo)**: con lo que las compus se ponen de acuerdo. No hay nada que abrir ahí.\n"
            "- **Del chat**: los archivos que alguien le mandó al asistente, por día.",
            "**Tres favores:**",
            "1. No muevan, renombren ni borren esas tres carpetas.\n"
            "2. Si cambian un papel del legajo, trabajen en una copia: el aprobado se queda como se aprobó, con quién lo "
            "hizo, quién lo revisó y cuándo, como lo pide la NIA 230.\n"
            "3. Lo que suban a la carpeta del equipo, súbanlo sin contraseña y con un nombre que diga qué es: Varemo lo lee "
            "solo.",
            "¡Gracias!" + (f"\n\n{quien}" if quien else ""),
        ]
    )
