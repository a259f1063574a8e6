// The names of the texts in locale files.
#pragma once

#include "engine/data/enums.h"

ENUM(ELocalizationKey, none, btn_end, btn_start, storyline_fishv_m1_descr1, storyline_fishv_m1_descr2,
     storyline_fishv_m1_descr3, storyline_fishv_m1_descr4, storyline_fishv_m1_note1, storyline_fishv_m1_note2,
     storyline_fishv_m1_q1_dialog1, storyline_fishv_m1_q1_task, storyline_fishv_m1_q2_dialog1,
     storyline_fishv_m1_q2_task, storyline_fishv_m1_q3_dialog1, storyline_fishv_m1_q3_task,
     storyline_fishv_m1_q4_dialog1, storyline_fishv_m1_q4_dialog2, storyline_fishv_m1_q4_dialog3,
     storyline_fishv_m1_q4_task, storyline_fishv_q1, task_1, text_sample, tutor_q1_descr)

/// Ignores case. Returns `none` if there is no such key.
ELocalizationKey LocalizationKeyOf(std::string_view name);
