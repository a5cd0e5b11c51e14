/** Long enough to cost little, short enough that hardly anything is left to send at the end. Tests take less. */
export const segmentLengthMs = 1000 * Number(import.meta.env.PARLEVO_BUILD_SEGMENT_SECONDS ?? 60);
