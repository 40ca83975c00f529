import { pause } from "../../shared/pause";
import { recordOrEmpty } from "../../shared/records";

// Failure reasons go to the shell's reports, so they are the same in every language.

export const TIMED_OUT = "excedeu o tempo limite";
export const INVALID_REPLY = "Resposta inválida do atualizador";
export const NO_CHANNEL = "Canal seguro do atualizador indisponível";

export function failureReason(error: unknown): string {
  return String(recordOrEmpty(error)["message"] || error || "Falha desconhecida");
}

export function isTimeout(error: unknown): boolean {
  return failureReason(error).includes(TIMED_OUT);
}

export function isTransientStartError(error: unknown): boolean {
  return isTimeout(error) || [INVALID_REPLY, NO_CHANNEL].includes(failureReason(error));
}

export function isStorageBlockedError(error: unknown): boolean {
  const isRefused = recordOrEmpty(error)["name"] === "SecurityError";
  return isRefused || /operation is insecure|storage access/i.test(failureReason(error));
}

/** The operation itself is not cancelled. */
export function withTimeout<Result>(operation: Promise<Result>, ms: number, label: string): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(`${label} ${TIMED_OUT}`)), ms);
    operation.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** Runs the operation again after each delay in turn, for as long as `shouldRetry` accepts its failure. */
export async function withRetries<Result>(
  operation: () => Promise<Result>,
  delaysMs: readonly number[],
  shouldRetry: (error: unknown) => boolean,
): Promise<Result> {
  for (const delayMs of delaysMs) {
    try {
      return await operation();
    } catch (error) {
      if (!shouldRetry(error)) throw error;
      await pause(delayMs);
    }
  }
  return operation();
}
