// Path templates as the API writes them, "/moments/{id}:process", and as the web server takes them.
import type { FastifyRequest } from 'fastify';

export function fieldNames(template: string): string[] {
  return [...template.matchAll(/\{(\w+)\}/g)].map(([, name = '']) => name);
}

/** "/moments/{id}:process" → "/moments/:p0([^:/]+)::process": an id ends where a verb begins. */
export function fastifyPath(template: string): string {
  let index = 0;
  return template.replaceAll(':', '::').replace(/\{\w+\}/g, () => `:p${index++}([^:/]+)`);
}

export function valuesOf(names: string[], request: FastifyRequest): Record<string, string> {
  const values = request.params as Record<string, string>;
  return Object.fromEntries(names.map((name, index) => [name, values[`p${index}`] ?? '']));
}
