#pragma once
// Gains, decibels and the position of a volume control. A gain of 256 is 0 dB; position 1 is a
// gain of 1, position 0 the quietest, and between them decibels grow evenly.

double MinDecibels();
double MaxDecibels();
double DecibelsToGain(double decibels);
double GainToDecibels(double gain);
double MinGain();
double GainToVolumeFraction(double gain, bool clamp);
double VolumeFractionToGain(double fraction);
